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

// A reaction may use the object in whose own context it was bound: that stays meanwhile. When it has gone on another
// thread, its bindings are about to end here.
void QWBinding::executeUnlessOwnerDied(const Object& argument) {
  auto own = peek<QWWeakRef>(context_);
  auto owner = own ? own->object() : Object();
  if (!own || owner) execute(argument);
}

void QWBinding::deliver(const Object& argument) {
  bool waits = contextOptions_ & QWBindingsContextWaitUntilDone;
  bool onMain = contextOptions_ & QWBindingsContextPerformOnMainThread;
  if (waits && (!onMain || NSThread::isMainThread())) return executeUnlessOwnerDied(argument);

  auto thread = onMain ? NSThread::mainThread() : NSThread::currentThread();
  auto react = [binder = Ref<QWBinding>(this), life = generation(), argument] {
    if (life == binder->generation()) binder->executeUnlessOwnerDied(argument);
    return Object();
  };
  thread->performBlockWaitUntilDoneModes(react, waits);
}
