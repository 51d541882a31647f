#include <mutex>
#include <unordered_map>

#include "framework/Classes/CoreData/QWObject+QWStoreAddition.h"
#include "framework/Classes/CoreData/QWObject+QWStoreAddition_private.h"
#include "framework/Classes/Foundation/Public/Conversion/NSObject+QWValueTransformer.h"
#include "framework/Classes/Foundation/Public/Document/QWObject.h"

namespace {

struct Registry {
  struct Entry {
    Weak<NSObject> object;
    Farewell farewell;  // takes the entry away
  };
  std::mutex lock;
  std::unordered_map<std::string, Entry> entries;
};
Registry& registry() {
  static auto& r = *new Registry;
  return r;
}

void forget(const std::string& uniqueId, const NSObject& gone) {
  std::lock_guard guard(registry().lock);
  auto entry = registry().entries.find(uniqueId);
  if (entry != registry().entries.end() && entry->second.object.pointsTo(&gone)) registry().entries.erase(entry);
}

}  // namespace

Object objectWithUniqueId(Key uniqueId) {
  if (!uniqueId.data()) return {};
  std::lock_guard guard(registry().lock);
  auto entry = registry().entries.find(std::string(uniqueId));
  return entry == registry().entries.end() ? Object() : entry->second.object.get();
}

void registerObjectWithUniqueId(const Object& object, Key uniqueId) {
  if (!uniqueId.data()) return;
  std::string id(uniqueId);
  auto farewell = whenGone(*object, [id](NSObject& gone) { forget(id, gone); });
  std::lock_guard guard(registry().lock);
  registry().entries[id] = {object, farewell};
}

// ---- saving and loading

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
  if (auto live = objectWithUniqueId(uniqueId)) return live;
  auto item = uniqueId ? itemWithUniqueIdInDomainNamed(uniqueId, "whatever") : nullptr;
  return item ? objectFromDictionary(QWObject::theClass(), item->propertyListRepresentation()) : Object();
}
