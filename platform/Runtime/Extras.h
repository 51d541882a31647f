// Data that only some objects need: weak references, destruction callbacks, attached values and observers. Included
// only by the sources of the runtime.
#pragma once
#include <string>
#include <thread>

#include "platform/Runtime/Operations.h"

struct Watch;

// A lock for short sections. It must not be held while a callback or a getter runs, because that may need the same
// lock.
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
  SpinLock lock;  // protects the next two members
  std::vector<std::weak_ptr<std::function<void(NSObject&)>>> destructionCallbacks;
  std::vector<std::pair<const void*, std::shared_ptr<Attachment>>> attached;
  // The observed keys of this object, including those of paths that lead through it.
  std::vector<std::shared_ptr<Watch>> watches;
  // Bits of the observed keys, and of those whose old values are needed (see `bitForKey`). Most changes are of other
  // keys, and need no lock.
  std::atomic<uint32_t> watchedKeys{0}, keysWithOldValue{0};

  static Extras& of(NSObject& o);
  static Extras* find(const NSObject& o) { return o.extras_.load(std::memory_order_acquire); }
  static bool releaseOnMainThread(NSObject& o);  // false if it can be destroyed on this thread
};

struct ObservationCleanup {
  static void removeAll(Extras& extras);  // called when the object is destroyed
};
