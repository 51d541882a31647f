#include "framework/Classes/Foundation/Public/Document/LivingObjects.h"

#include <mutex>
#include <unordered_map>

namespace {

struct Registry {
  struct Entry {
    Weak<NSObject> object;
    DestructionCallback farewell;  // removes the entry when the object is destroyed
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
  auto farewell = whenDestroyed(*object, [id](NSObject& gone) { forget(id, gone); });
  std::lock_guard guard(registry().lock);
  registry().entries[id] = {object, farewell};
}
