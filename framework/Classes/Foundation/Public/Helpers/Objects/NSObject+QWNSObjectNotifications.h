// Short forms for the default notification center.
#pragma once
#include "platform/Foundation/NSNotificationCenter.h"

// Observes notifications of any sender.
inline void observeNotificationNameSelector(const Object& observer, const String& name, Selector selector) {
  NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(observer, selector, name, nullptr);
}
inline void unobserveNotifications(const Object& observer) {
  NSNotificationCenter::defaultCenter()->removeObserver(observer);
}
inline void postNotificationNameUserInfo(const Object& sender, const String& name, const Dictionary& userInfo) {
  NSNotificationCenter::defaultCenter()->postNotificationNameObjectUserInfo(name, sender, userInfo);
}
