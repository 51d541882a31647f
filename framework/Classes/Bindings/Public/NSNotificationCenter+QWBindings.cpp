#include "framework/Classes/Bindings/Private/BindInCurrentContext.h"
#include "framework/Classes/Bindings/Private/QWNotificationBlockBinder.h"
#include "framework/Classes/Bindings/Public/NSNotificationCenter+QWBindings.h"

void bindNotificationNameObjectWithBlock(const String& name, const Object& sender, QWBindingNotificationBlock block) {
  bindInCurrentContext<QWNotificationBlockBinder>([&](auto& binder) {
    binder.setInstance(sender);
    binder.setNotificationName(name);
    binder.setBlock(std::move(block));
  });
}
void bindNotificationNameObjectTargetAction(const String& name, const Object& sender, const Object& target,
                                            Selector action) {
  bindInCurrentContext<QWNotificationBlockBinder>([&](auto& binder) {
    binder.setInstance(sender);
    binder.setNotificationName(name);
    binder.setTarget(target);
    binder.setSelector(action);
  });
}
void bindNotificationNamesObjectWithBlock(const Array& names, const Object& sender,
                                          const QWBindingNotificationBlock& block) {
  for (auto& name : *names) bindNotificationNameObjectWithBlock(as<NSString>(name), sender, block);
}
