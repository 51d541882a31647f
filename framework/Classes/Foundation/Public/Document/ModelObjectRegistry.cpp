#include "framework/Classes/Foundation/Public/Document/ModelObjectRegistry.h"

#include <mutex>
#include <unordered_map>

namespace {

struct Registry {
  struct Entry {
    Weak<NSObject> object;
    DestructionCallback destructionCallback;  // removes the entry when the object is destroyed
  };
  std::mutex lock;
  std::unordered_map<std::string, Entry> entries;
};
Registry& registry() {
  static auto& r = *new Registry;
  return r;
}

void unregisterObject(const std::string& uniqueId, const NSObject& destroyedObject) {
  std::lock_guard guard(registry().lock);
  auto entry = registry().entries.find(uniqueId);
  if (entry != registry().entries.end() && entry->second.object.pointsTo(&destroyedObject))
    registry().entries.erase(entry);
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
  auto destructionCallback =
      whenDestroyed(*object, [id](NSObject& destroyedObject) { unregisterObject(id, destroyedObject); });
  std::lock_guard guard(registry().lock);
  registry().entries[id] = {object, destructionCallback};
}
