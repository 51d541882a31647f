// Turns something on or off, by a tap or a drag.
#pragma once
#include "platform/UIKit/Controls/UIControl.h"

class UISwitch : public UIControl {
  OBJECT(UISwitch, UIControl)
  void init(CGRect frame) override;  // of which only the place counts

  ACCESSORS(bool, on, setOn)
  void setOnAnimated(bool on, bool animated);
  PROPERTY(Ref<UIColor>, onTintColor, setOnTintColor)

  CGSize sizeThatFits(CGSize) const override { return {51, 31}; }
  void layoutSubviews() override;
  void tintColorDidChange() override { updateAppearance(); }
  bool beginTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>& event) override;
  bool continueTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>& event) override;
  void endTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>& event) override;
  void cancelTrackingWithEvent(const Ref<UIEvent>& event) override;

 protected:
  bool usesHorizontalDrags() const override { return true; }

 private:
  bool on_ = false, wasOn_ = false, wasDragged_ = false;
  Ref<UIView> track_, thumb_;
};
