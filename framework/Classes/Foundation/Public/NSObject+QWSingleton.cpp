#include <mutex>

#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"

namespace {
struct Shared {
  mutable std::recursive_mutex lock;  // one for each class, so that classes don't wait for each other
  mutable Object instance;
};
}  // namespace

Object sharedInstance(Class& c) {
  auto& shared = c.cached<Shared>();
  std::lock_guard guard(shared.lock);
  if (!shared.instance) {
    auto newInstance = newSharedInstance.isImplementedBy(c) ? newSharedInstance(c) : c.create();
    if (!shared.instance) shared.instance = newInstance;  // creating it may have set another one
  }
  return shared.instance;
}

void setSharedInstance(Class& c, const Object& instance) {
  auto& shared = c.cached<Shared>();
  Object previous = instance;  // the previous instance is destroyed after the lock is released
  std::lock_guard guard(shared.lock);
  std::swap(shared.instance, previous);
}
