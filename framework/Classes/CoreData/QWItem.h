// One thing in a domain of the object store, with named attributes.
#pragma once
#include "framework/Classes/CoreData/QWAttribute.h"
#include "framework/Classes/CoreData/QWDomain.h"
#include "platform/Runtime/Values/Values.h"

class QWItem : public NSManagedObject {
  OBJECT(QWItem, NSManagedObject)
  MANAGED(String, name, setName)
  MANAGED(Date, createdAt, setCreatedAt)
  MANAGED(Ref<QWDomain>, domain, setDomain)
  READONLY(Ref<NSSet>, attributes)
  READONLY(Ref<NSSet>, references)     // those that lead here,
  READONLY(Ref<NSSet>, refAttributes)  // and the attributes that they come from

  Ref<QWAttribute> attributeNamedCreateIfNotFound(const String& name, bool create);
  MutableDictionary attributesIndexedByName() const;
  // Writes a text or a list of items under each name. Attributes that are not named stay as they are.
  void updateAttributes(const Dictionary& valuesByName);
  void updateAttributeWithValue(const Ref<QWAttribute>& attribute, const String& value);
  void updateAttributeWithItems(const Ref<QWAttribute>& attribute, const Array& items);
  Ref<QWAttribute> findOrCreateAttributeInDictionaryWithName(const Dictionary& attributesByName, const String& name);

  Dictionary propertyListRepresentation() const;  // the attributes' values by name, read when they are first asked for
};
