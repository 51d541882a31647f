// Binds the events of a control to a block or to an operation of a target.
#pragma once
#include "platform/UIKit/Controls/UIControl.h"

// If `atOnce` is true, the block also runs now.
void bindEventExecuteBlockImmediatlyWithBlock(const Ref<UIControl>& control, UIControlEvents events, bool atOnce,
                                              std::function<void()> block);
inline void bindEventWithBlock(const Ref<UIControl>& control, UIControlEvents events, std::function<void()> block) {
  bindEventExecuteBlockImmediatlyWithBlock(control, events, false, std::move(block));
}
void bindEventTargetAction(const Ref<UIControl>& control, UIControlEvents events, const Object& target,
                           Selector action);
