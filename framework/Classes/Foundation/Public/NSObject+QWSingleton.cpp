#include <mutex>

#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"

namespace {
struct Shared {
  mutable std::recursive_mutex lock;  // of its own, so that classes don't wait for each other
  mutable Object instance;
};
}  // namespace

Object sharedInstance(Class& c) {
  auto& shared = c.cached<Shared>();
  std::lock_guard guard(shared.lock);
  if (!shared.instance) {
    auto fresh = newSharedInstance.isImplementedBy(c) ? newSharedInstance(c) : c.create();
    if (!shared.instance) shared.instance = fresh;  // it may have been set meanwhile
  }
  return shared.instance;
}

void setSharedInstance(Class& c, const Object& instance) {
  auto& shared = c.cached<Shared>();
  Object former = instance;  // goes when the lock is free again
  std::lock_guard guard(shared.lock);
  std::swap(shared.instance, former);
}
