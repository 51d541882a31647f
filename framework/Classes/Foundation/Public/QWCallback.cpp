#include "framework/Classes/Foundation/Public/QWCallback.h"

IMPLEMENT(QWCallback)

void QWCallback::init(const Object& target, Selector action) {
  setTarget(target);
  setAction(action);
}
Ref<QWCallback> QWCallback::callbackWithTargetAction(const Object& target, Selector action) {
  return make<QWCallback>(target, action);
}

Object QWCallback::execute(const Object& argument) {
  if (action_ && target_.wasSet()) {
    auto target = target_.get();
    return target ? send(*target, action_, {argument}) : nullptr;
  }
  auto block = block_;  // may put another in its place
  return block ? block(argument) : nullptr;
}
