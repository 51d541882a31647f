// How records become items of the object store: "@class", and an attribute for each property that is serializable.
#pragma once
#include "framework/Classes/CoreData/QWStore.h"

class QWObject;

// The items of the records that one save has written, by the records' identity. It ends circles.
using QWSavedItems = Ref<NSMutableDictionary>;

Ref<QWItem> saveToDomainNamed(const Ref<QWObject>& object, const String& domain);
Ref<QWItem> saveToDomainNamedRecursive(const Ref<QWObject>& object, const String& domain, bool recursive);
// Empty for a record that is just being filled.
Ref<QWItem> saveToDomainNamedAlreadySavedRecursive(const Ref<QWObject>& object, const String& domain,
                                                   const QWSavedItems& saved, bool recursive);

Ref<QWItem> createItemWithObjectInDomainNamed(const Ref<QWObject>& object, const String& domain);
Ref<QWItem> createItemWithObjectInDomainNamedAlreadySavedRecursive(const Ref<QWObject>& object, const String& domain,
                                                                   const QWSavedItems& saved, bool recursive);

// What the item is to hold: texts, and lists of items.
Dictionary attributesDictionaryForDomainNamed(const Ref<QWObject>& object, const String& domain);
Dictionary attributesDictionaryForDomainNamedAlreadySavedRecursive(const Ref<QWObject>& object, const String& domain,
                                                                   const QWSavedItems& saved, bool recursive);

Ref<QWItem> itemWithUniqueIdInDomainNamed(const String& uniqueId, const String& domain);  // whichever domain it is in
Ref<QWItem> itemWithObjectInDomainNamedCreateIfNotFound(const Ref<QWObject>& object, const String& domain, bool create);
inline Ref<QWItem> itemWithObjectInDomainNamed(const Ref<QWObject>& object, const String& domain) {
  return itemWithObjectInDomainNamedCreateIfNotFound(object, domain, false);
}
// Each name and each value has to be among the item's attributes, together or not.
Array itemsWithClassWithPropertiesAndValuesInDomainNamed(Class& type, const Dictionary& valuesByName,
                                                         const String& domain);
