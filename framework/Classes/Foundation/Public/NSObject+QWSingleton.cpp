#include <mutex>
#include <unordered_map>

#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"

namespace {

struct Shared {
  std::recursive_mutex lock;  // of its own, so that classes don't wait for each other
  Object instance;
};

Shared& sharedOf(Class& c) {
  static auto& lock = *new std::mutex;
  static auto& all = *new std::unordered_map<Class*, Shared>;
  std::lock_guard guard(lock);
  return all[&c];
}

}  // namespace

Object sharedInstance(Class& c) {
  auto& shared = sharedOf(c);
  std::lock_guard guard(shared.lock);
  if (!shared.instance) {
    auto fresh = newSharedInstance.answeredBy(c) ? newSharedInstance(c) : c.create();
    if (!shared.instance) shared.instance = fresh;  // it may have been set meanwhile
  }
  return shared.instance;
}

void setSharedInstance(Class& c, const Object& instance) {
  auto& shared = sharedOf(c);
  Object former = instance;  // goes when the lock is free again
  std::lock_guard guard(shared.lock);
  std::swap(shared.instance, former);
}
