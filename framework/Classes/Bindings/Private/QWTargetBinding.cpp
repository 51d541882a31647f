#include "framework/Classes/Bindings/Private/QWTargetBinding.h"

#include "framework/Classes/Bindings/Private/QWBindingsManager.h"

IMPLEMENT(QWTargetBinding)

bool QWTargetBinding::binded() const { return binded_; }

void QWTargetBinding::init() {
  instanceRef_ = QWWeakRef::weakRefWithObjectTargetAction(nullptr, self(), "releaseInstance:");
  targetRef_ = QWWeakRef::weakRefWithObjectTargetAction(nullptr, self(), "releaseTarget:");
}

void QWTargetBinding::bind() {
  unbind();
  binded_ = watch(instance());
}
void QWTargetBinding::unbindInstance(const Object& instance) {
  if (std::exchange(binded_, false)) ignore(instance);
}
void QWTargetBinding::reset() {
  unbind();
  setInstance(nullptr);
  setTarget(nullptr);
  setSelector({});
  super::reset();
}

void QWTargetBinding::releaseInstance(const Ref<QWWeakRef>& dying) {
  unbindInstance(dying->object());
  QWBindingsManager::defaultManager()->unregister(this);
}
void QWTargetBinding::releaseTarget(const Ref<QWWeakRef>&) {
  unbind();
  QWBindingsManager::defaultManager()->unregister(this);
}

Object QWTargetBinding::valueAfter(const NSKeyValueChange& change, const Object& object, Key keyPath) {
  if (change.kind() == NSKeyValueChangeSetting) return change.newValue();
  auto value = object->valueForKeyPath(keyPath);
  return value ? value : NSNull::null();
}
void QWTargetBinding::sendToTarget(std::initializer_list<Object> arguments) {
  if (auto to = target()) send(*to, selector(), arguments);
}
