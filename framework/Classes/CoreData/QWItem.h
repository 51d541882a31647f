// An entry of the object store. It belongs to a domain and has named attributes.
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
  READONLY(Ref<NSSet>, references)     // references from other items to this one
  READONLY(Ref<NSSet>, refAttributes)  // the attributes that contain these references

  Ref<QWAttribute> attributeNamedCreateIfNotFound(const String& name, bool create);
  MutableDictionary attributesIndexedByName() const;
  // Sets the attributes with these names to a string or to a list of items. Other attributes don't change.
  void updateAttributes(const Dictionary& valuesByName);
  void updateAttributeWithValue(const Ref<QWAttribute>& attribute, const String& value);
  void updateAttributeWithItems(const Ref<QWAttribute>& attribute, const Array& items);
  Ref<QWAttribute> findOrCreateAttributeInDictionaryWithName(const Dictionary& attributesByName, const String& name);

  Dictionary propertyListRepresentation() const;  // the values of the attributes by name, read on first use
};
