#include "framework/Classes/Bindings/Public/QWBinding.h"

#include "framework/Classes/Foundation/Public/QWWeakRef.h"
#include "platform/Foundation/RunLoops/NSThread.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Peek.h"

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

void QWBinding::deliver(const Object& argument) {
  bool waitsUntilDone = contextOptions_ & QWBindingsContextWaitUntilDone;
  bool onMainThread = contextOptions_ & QWBindingsContextPerformOnMainThread;
  if (waitsUntilDone && (!onMainThread || NSThread::isMainThread())) return executeIfOwnerExists(argument);

  auto thread = onMainThread ? NSThread::mainThread() : NSThread::currentThread();
  auto call = [binder = Ref<QWBinding>(this), generation = generation(), argument] {
    if (generation == binder->generation()) binder->executeIfOwnerExists(argument);
    return Object();
  };
  thread->performBlockWaitUntilDoneModes(call, waitsUntilDone);
}
