/*
 * Adds binders for the events of a control to the open binding context, which run either a block
 * or an operation of a target.
 */
#include "framework/Classes/Bindings/Private/BindInCurrentContext.h"
#include "framework/Classes/Bindings/Private/QWUIControlBlockBinder.h"
#include "framework/Classes/Bindings/Public/UIControl+QWBindings.h"

void bindEventExecuteBlockImmediatlyWithBlock(const Ref<UIControl>& control, UIControlEvents events, bool atOnce,
                                              std::function<void()> block) {
  // Without a control, the block doesn't run either, even if `atOnce` is true.
  if (!control) return;
  bindInCurrentContext<QWUIControlBlockBinder>([&](auto& binder) {
    binder.setControl(control);
    binder.setControlEvents(events);
    binder.setBlock(block);
  });
  // The check is needed because calling an empty `std::function` throws.
  if (atOnce && block) block();
}
void bindEventTargetAction(const Ref<UIControl>& control, UIControlEvents events, const Object& target,
                           Selector action) {
  bindInCurrentContext<QWUIControlBlockBinder>([&](auto& binder) {
    binder.setControl(control);
    binder.setControlEvents(events);
    binder.setTarget(target);
    binder.setSelector(action);
  });
}
