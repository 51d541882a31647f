// The input that a window receives at one moment: the touches on the screen, or a key that was pressed.
#pragma once
#include "platform/Runtime/Values/NSSet.h"
#include "platform/UIKit/Device/DesktopInput.h"
#include "platform/UIKit/Gestures/UITouch.h"

enum UIEventType : int64_t { UIEventTypeTouches, UIEventTypeMotion, UIEventTypeRemoteControl, UIEventTypePresses };

class UIGestureRecognizer;

class UIEvent : public NSObject {
  OBJECT(UIEvent, NSObject)
  void init() override {}
  void init(const Array& touches, double timestamp);
  void init(const KeyInput& key, double timestamp);

  READONLY(UIEventType, type)
  READONLY(double, timestamp)
  const KeyInput& key() const { return key_; }  // for `UIEventTypePresses`

  // Return all touches, including those that haven't changed since the previous event.
  Ref<NSSet> touchesForWindow(const Ref<UIWindow>& window) const;
  Ref<NSSet> touchesForView(const Ref<UIView>& view) const;
  Ref<NSSet> touchesForGestureRecognizer(const Ref<UIGestureRecognizer>& recognizer) const;

 private:
  UIEventType type_ = UIEventTypeTouches;
  double timestamp_ = 0;
  Array touches_;
  KeyInput key_{};
};
