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

// Objects die on any thread, but binders live on the main one.
void QWTargetBinding::unbindOnMainThread() {
  NSThread::passToMainThread([binder = Ref<QWTargetBinding>(this), life = generation()] {
    if (life == binder->generation()) QWBindingsManager::defaultManager()->unbind(binder);
  });
}

void QWTargetBinding::sendToTarget(std::initializer_list<Object> arguments) {
  if (auto to = target()) send(*to, selector(), arguments);
}
