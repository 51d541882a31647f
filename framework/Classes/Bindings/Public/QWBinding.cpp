#include "framework/Classes/Bindings/Public/QWBinding.h"

#include "platform/Foundation/RunLoops/NSThread.h"
#include "platform/Runtime/Log.h"

IMPLEMENT(QWBinding)

void QWBinding::bind() { assertionFailure("Should be implemented in inherited class"); }
void QWBinding::unbind() { assertionFailure("Should be implemented in inherited class"); }
void QWBinding::reset() {
  ++resets_;
  setContext(nullptr);
  setContextOptions(0);
}

void QWBinding::deliver(const Object& argument) {
  bool waits = contextOptions_ & QWBindingsContextWaitUntilDone;
  bool onMain = contextOptions_ & QWBindingsContextPerformOnMainThread;
  if (waits && (!onMain || NSThread::isMainThread())) return execute(argument);

  auto thread = onMain ? NSThread::mainThread() : NSThread::currentThread();
  auto react = [binder = Ref<QWBinding>(this), life = life(), argument] {
    if (life == binder->life()) binder->execute(argument);
    return Object();
  };
  thread->performBlockWaitUntilDoneModes(react, waits);
}
