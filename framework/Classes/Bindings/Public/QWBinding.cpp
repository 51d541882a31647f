#include "framework/Classes/Bindings/Public/QWBinding.h"

#include "framework/Classes/Foundation/Public/QWWeakRef.h"
#include "platform/Foundation/RunLoops/NSThread.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Peek.h"

IMPLEMENT(QWBinding)

void QWBinding::bind() { assertionFailure("Should be implemented in inherited class"); }
void QWBinding::unbind() { assertionFailure("Should be implemented in inherited class"); }
void QWBinding::reset() {
  ++resets_;
  setContext(nullptr);
  setContextOptions(0);
}

// A reaction may use the object in whose own context it was bound: that stays meanwhile. When it has gone on another
// thread, its bindings are about to end here.
void QWBinding::react(const Object& argument) {
  auto own = peek<QWWeakRef>(context_);
  auto owner = own ? own->object() : Object();
  if (!own || owner) execute(argument);
}

void QWBinding::deliver(const Object& argument) {
  bool waits = contextOptions_ & QWBindingsContextWaitUntilDone;
  bool onMain = contextOptions_ & QWBindingsContextPerformOnMainThread;
  if (waits && (!onMain || NSThread::isMainThread())) return react(argument);

  auto thread = onMain ? NSThread::mainThread() : NSThread::currentThread();
  auto react = [binder = Ref<QWBinding>(this), life = life(), argument] {
    if (life == binder->life()) binder->react(argument);
    return Object();
  };
  thread->performBlockWaitUntilDoneModes(react, waits);
}
