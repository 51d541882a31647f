#include "framework/Classes/Bindings/Private/QWTargetBinding.h"

#include "framework/Classes/Bindings/Private/QWBindingsManager.h"
#include "platform/Foundation/RunLoops/NSThread.h"

IMPLEMENT(QWTargetBinding)

bool QWTargetBinding::binded() const { return binded_; }

void QWTargetBinding::init() {
  instanceRef_ = QWWeakRef::weakRefWithObjectTargetAction(nullptr, self(), "releaseInstance:");
  targetRef_ = QWWeakRef::weakRefWithObjectTargetAction(nullptr, self(), "releaseTarget:");
}

void QWTargetBinding::bind() {
  unbind();
  binded_ = startObserving(instance());
}
void QWTargetBinding::unbind() {
  if (std::exchange(binded_, false)) stopObserving(instance());
}
void QWTargetBinding::reset() {
  unbind();
  setInstance(nullptr);
  setTarget(nullptr);
  setSelector({});
  super::reset();
}

void QWTargetBinding::releaseInstance(const Ref<QWWeakRef>&) { unbindOnMainThread(); }
void QWTargetBinding::releaseTarget(const Ref<QWWeakRef>&) { unbindOnMainThread(); }

// An object may be destroyed on any thread, but bindings only end on the main thread.
void QWTargetBinding::unbindOnMainThread() {
  NSThread::runOnMainThread([binder = Ref<QWTargetBinding>(this), generation = generation()] {
    if (generation == binder->generation()) QWBindingsManager::defaultManager()->unbind(binder);
  });
}

void QWTargetBinding::sendToTarget(std::initializer_list<Object> arguments) {
  if (auto receiver = target()) send(*receiver, selector(), arguments);
}
