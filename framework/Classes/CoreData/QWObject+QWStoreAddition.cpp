/*
 * Forwards the public save and remove calls to the functions that work with items, and loads
 * objects by their unique id. Removal and loading both find the item through its stored "uniqueId"
 * attribute.
 */
#include "framework/Classes/CoreData/QWObject+QWStoreAddition.h"
#include "framework/Classes/CoreData/QWObject+QWStoreAddition_private.h"
#include "framework/Classes/Foundation/Public/Conversion/NSObject+QWValueTransformer.h"
#include "framework/Classes/Foundation/Public/Document/QWObject.h"

void saveObjectToDomainNamed(const Ref<QWObject>& object, const String& domain) { saveToDomainNamed(object, domain); }
void saveObjectToDomainNamedRecursive(const Ref<QWObject>& object, const String& domain, bool recursive) {
  saveToDomainNamedRecursive(object, domain, recursive);
}
void removeObjectFromDomainNamed(const Ref<QWObject>& object, const String& domain) {
  if (object->isLoading()) return assertionFailure("cannot delete an object while loading it !");
  if (auto item = itemWithObjectInDomainNamed(object, domain))
    QWStore::storeWithDomainName(domain)->removeItems(arrayOf(item));
}
Object loadObjectWithUniqueId(const String& uniqueId) {
  // Checked before the store, so that an object in memory isn't duplicated and its unsaved changes
  // stay visible.
  if (auto liveObject = objectWithUniqueId(uniqueId)) return liveObject;
  auto item = uniqueId ? itemWithUniqueIdInDomainNamed(uniqueId, "whatever") : nullptr;
  return item ? objectFromDictionary(QWObject::theClass(), item->propertyListRepresentation()) : Object();
}
