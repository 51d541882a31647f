// What few objects have: weak references, farewells, attached values, observers. Known to the runtime's sources only.
#pragma once
#include <string>
#include <thread>

#include "platform/Runtime/Operations.h"

struct Watch;

// Held for a few instructions, never while anybody else's code runs.
class SpinLock {
 public:
  void lock() {
    while (busy_.test_and_set(std::memory_order_acquire)) std::this_thread::yield();
  }
  void unlock() { busy_.clear(std::memory_order_release); }

 private:
  std::atomic_flag busy_;
};

struct Extras {
  std::atomic<WeakLink*> link{nullptr};
  SpinLock lock;  // of the next two
  std::vector<std::weak_ptr<std::function<void(NSObject&)>>> destructionCallbacks;
  std::vector<std::pair<const void*, std::shared_ptr<Attachment>>> attached;
  std::vector<std::shared_ptr<Watch>> watches;  // observed keys of this object, also by paths that lead through it
  // Marks of those keys, and of those whose former values somebody wants: most changes are of others, and need no lock.
  std::atomic<uint32_t> watchedKeys{0}, keysWithOldValue{0};

  static Extras& of(NSObject& o);
  static Extras* ifAny(const NSObject& o) { return o.extras_.load(std::memory_order_acquire); }
  static bool releaseOnMainThread(
      NSObject& o);  // it has no owner left, but belongs to the main thread, which has it now
};

struct ObservationCleanup {
  static void removeAll(Extras& extras);  // the object goes
};
