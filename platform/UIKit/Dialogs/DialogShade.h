// Covers the window behind an action sheet or a popover. Touching it or pressing Escape closes the dialog.
#pragma once
#include "platform/UIKit/Controls/UIControl.h"
#include "platform/UIKit/Gestures/DialogKeys.h"

class DialogShade : public UIControl, public DialogKeys {
  OBJECT(DialogShade, UIControl)
  void coverWindow(const Ref<UIWindow>& window);
  CGRect uncoveredBounds() const;  // the bounds without the part that the keyboard covers

  // `onTouch` closes the dialog, and `layOutDialog` positions it whenever the window's size changes.
  std::function<void()> onTouch, layOutDialog;
  bool closesWithReturn = false;  // true if the default button is the cancel button, so Return closes the dialog, too
  Array passthroughViews;         // views behind the shade that still receive touches

  Ref<UIView> hitTestWithEvent(CGPoint point, const Ref<UIEvent>& event) override;
  bool beginTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>& event) override;
  void endTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>& event) override;
  std::function<void()> actionForKey(const KeyInput& key) override;
  void layoutSubviews() override;

 private:
  CGPoint lastTouch_{-1000, -1000};  // position of the last touch before the dialog closed
};
