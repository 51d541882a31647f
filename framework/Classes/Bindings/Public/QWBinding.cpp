#include "framework/Classes/Bindings/Public/QWBinding.h"

#include "framework/Classes/Foundation/Public/QWWeakRef.h"
#include "platform/Foundation/RunLoops/NSThread.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Peek.h"
#include "platform/Runtime/WorkInProgress.h"

IMPLEMENT(QWBinding)

void QWBinding::bind() { assertionFailure("Should be implemented in inherited class"); }
void QWBinding::unbind() { assertionFailure("Should be implemented in inherited class"); }
void QWBinding::reset() {
  ++generation_;
  setContext(nullptr);
  setContextOptions(0);
}

// The block may use the object that owns its binding context, so the object is retained during the call. If it was
// already destroyed on another thread, its bindings are about to end, and the block isn't called.
void QWBinding::executeIfOwnerExists(const Object& argument) {
  auto ownerRef = peek<QWWeakRef>(context_);
  auto owner = ownerRef ? ownerRef->object() : Object();
  if (!ownerRef || owner) execute(argument);
}

namespace {
struct QueuedDelivery {
  bool copiesProperty;
};
}  // namespace

// Returns true if this binding copies a value that a queued copy has just set. Such a value is copied at once, because
// two properties that are bound to each other would otherwise queue copies forever.
bool QWBinding::continuesQueuedCopy() const {
  return copiesProperty() &&
         WorkInProgress<QueuedDelivery>::find([](auto& delivery) { return delivery.copiesProperty; });
}
void QWBinding::deliver(const Object& argument) {
  bool waitsUntilDone = contextOptions_ & QWBindingsContextWaitUntilDone;
  bool onMainThread = contextOptions_ & QWBindingsContextPerformOnMainThread;
  if ((waitsUntilDone || continuesQueuedCopy()) && (!onMainThread || NSThread::isMainThread())) {
    copiesAhead_ += !waitsUntilDone;
    return executeIfOwnerExists(argument);
  }

  auto thread = onMainThread ? NSThread::mainThread() : NSThread::currentThread();
  auto call = [binder = Ref<QWBinding>(this), generation = generation(), argument, waitsUntilDone,
               copiesAhead = copiesAhead_.load()] {
    WorkInProgress<QueuedDelivery> delivery{{!waitsUntilDone && binder->copiesProperty()}};
    if (generation == binder->generation()) binder->executeIfOwnerExists(argument);
    // If a newer value was copied ahead of this one, this one has just replaced it, so the newer one is copied again.
    if (generation == binder->generation() && copiesAhead != binder->copiesAhead_)
      if (auto latest = binder->observedValue(); !equal(latest, argument)) binder->executeIfOwnerExists(latest);
    return Object();
  };
  thread->performBlockWaitUntilDoneModes(call, waitsUntilDone);
}
