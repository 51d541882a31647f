// Converts model objects to items of the object store. Each item has an attribute "@class" and one for each
// serializable property.
#pragma once
#include "framework/Classes/CoreData/QWStore.h"

class QWObject;

// The items of all objects that one save has reached so far, by the addresses of the objects. They prevent endless
// recursion when objects refer to each other.
using QWSavedItems = Ref<NSMutableDictionary>;

Ref<QWItem> saveToDomainNamed(const Ref<QWObject>& object, const String& domain);
Ref<QWItem> saveToDomainNamedRecursive(const Ref<QWObject>& object, const String& domain, bool recursive);
// Returns null if the object is currently being loaded or saved.
Ref<QWItem> saveToDomainNamedAlreadySavedRecursive(const Ref<QWObject>& object, const String& domain,
                                                   const QWSavedItems& saved, bool recursive);

Ref<QWItem> createItemWithObjectInDomainNamed(const Ref<QWObject>& object, const String& domain);
Ref<QWItem> createItemWithObjectInDomainNamedAlreadySavedRecursive(const Ref<QWObject>& object, const String& domain,
                                                                   const QWSavedItems& saved, bool recursive);

// Returns the attributes that represent the object. Their values are strings or lists of items.
Dictionary attributesDictionaryForDomainNamed(const Ref<QWObject>& object, const String& domain);
Dictionary attributesDictionaryForDomainNamedAlreadySavedRecursive(const Ref<QWObject>& object, const String& domain,
                                                                   const QWSavedItems& saved, bool recursive);

// Finds the item in any domain, whatever `domain` is.
Ref<QWItem> itemWithUniqueIdInDomainNamed(const String& uniqueId, const String& domain);
Ref<QWItem> itemWithObjectInDomainNamedCreateIfNotFound(const Ref<QWObject>& object, const String& domain, bool create);
inline Ref<QWItem> itemWithObjectInDomainNamed(const Ref<QWObject>& object, const String& domain) {
  return itemWithObjectInDomainNamedCreateIfNotFound(object, domain, false);
}
// Finds items that contain each of these names and each of these values. However, a value may belong to another name.
Array itemsWithClassWithPropertiesAndValuesInDomainNamed(Class& type, const Dictionary& valuesByName,
                                                         const String& domain);
