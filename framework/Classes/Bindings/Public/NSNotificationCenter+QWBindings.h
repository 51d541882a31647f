// Binds notifications of the default notification center to a block or to an operation of a target. If `sender` is
// null, the notifications of all senders count.
#pragma once
#include "platform/Foundation/NSNotificationCenter.h"

using QWBindingNotificationBlock = std::function<void(const Ref<NSNotification>& notification)>;

void bindNotificationNameObjectWithBlock(const String& name, const Object& sender, QWBindingNotificationBlock block);
void bindNotificationNameObjectTargetAction(const String& name, const Object& sender, const Object& target,
                                            Selector action);
void bindNotificationNamesObjectWithBlock(const Array& names, const Object& sender,
                                          const QWBindingNotificationBlock& block);

inline void bindNotificationNameWithBlock(const String& name, QWBindingNotificationBlock block) {
  bindNotificationNameObjectWithBlock(name, nullptr, std::move(block));
}
inline void bindNotificationNameTargetAction(const String& name, const Object& target, Selector action) {
  bindNotificationNameObjectTargetAction(name, nullptr, target, action);
}
inline void bindNotificationNamesWithBlock(const Array& names, const QWBindingNotificationBlock& block) {
  bindNotificationNamesObjectWithBlock(names, nullptr, block);
}
