// A call that can be made later: an operation of a target, or a block. The target isn't retained. If it was destroyed,
// nothing is called.
#pragma once
#include "platform/Runtime/Values/NSArray.h"

using QWCallbackBlock = std::function<Object(const Object&)>;

class QWCallback : public NSObject {
  OBJECT(QWCallback, NSObject)
  void init(const Object& target, Selector action);
  void init(QWCallbackBlock block) { setBlock(std::move(block)); }
  static Ref<QWCallback> callbackWithTargetAction(const Object& target, Selector action);
  static Ref<QWCallback> callbackWithBlock(QWCallbackBlock block) { return make<QWCallback>(std::move(block)); }

  Object execute(const Object& argument);
  OPERATION("execute:", execute)

  PROPERTY(Weak<NSObject>, target, setTarget)
  PROPERTY(Selector, action, setAction)
  PROPERTY(QWCallbackBlock, block, setBlock)
  PROPERTY(Array, params, setParams, Copy)  // free for the creator of the callback; not used here
};
