/*
 * Runs a stored call: a target with an action takes precedence, and the block serves only
 * callbacks that lack one of them.
 */
#include "framework/Classes/Foundation/Public/QWCallback.h"

#include "platform/Foundation/RunLoops/NSObject+Performing.h"

IMPLEMENT(QWCallback)

void QWCallback::init(const Object& target, Selector action) {
  setTarget(target);
  setAction(action);
}
Ref<QWCallback> QWCallback::callbackWithTargetAction(const Object& target, Selector action) {
  return make<QWCallback>(target, action);
}

Object QWCallback::execute(const Object& argument) {
  // Asks whether a target was ever set, so a destroyed target doesn't make the block run instead.
  if (action_ && target_.wasSet()) return performSelectorWithObject(target_.get(), action_, argument);
  auto block = block_;  // a copy, because the block may replace `block_`
  return block ? block(argument) : nullptr;
}
