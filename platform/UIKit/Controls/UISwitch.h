// A switch that the user turns on or off by tapping or dragging it.
#pragma once
#include "platform/UIKit/Controls/UIControl.h"

class UISwitch : public UIControl {
  OBJECT(UISwitch, UIControl)
  void init(CGRect frame) override;  // only the origin is used, since the size is fixed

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
