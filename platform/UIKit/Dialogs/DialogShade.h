// Covers the window while something is open in front of it that can be left: a touch beside that closes it.
#pragma once
#include "platform/UIKit/Controls/UIControl.h"

class DialogShade : public UIControl {
  OBJECT(DialogShade, UIControl)
  void cover(const Ref<UIWindow>& window);
  CGRect room() const;  // what the keyboard leaves of the window

  std::function<void()> touched, arrange;  // the latter places what is open, whenever the window changes
  Array passthroughViews;                  // they are touched as if nothing lay over them

  Ref<UIView> hitTestWithEvent(CGPoint point, const Ref<UIEvent>& event) override;
  bool beginTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>& event) override;
  void endTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>& event) override;
  void layoutSubviews() override;

 private:
  CGPoint lastTouch_{-1000, -1000};  // while it was open
};
