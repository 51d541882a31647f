// Covers the window while something is open in front of it that can be left: a touch beside that closes it, and
// so does Escape.
#pragma once
#include "platform/UIKit/Controls/UIControl.h"
#include "platform/UIKit/Gestures/DialogKeys.h"

class DialogShade : public UIControl, public DialogKeys {
  OBJECT(DialogShade, UIControl)
  void coverWindow(const Ref<UIWindow>& window);
  CGRect uncoveredBounds() const;  // what the keyboard leaves of the window

  std::function<void()> onTouch, placeDialog;  // the latter places what is open, whenever the window changes
  bool closesWithReturn = false;               // where a button in bold does so, too
  Array passthroughViews;                      // they are touched as if nothing lay over them

  Ref<UIView> hitTestWithEvent(CGPoint point, const Ref<UIEvent>& event) override;
  bool beginTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>& event) override;
  void endTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>& event) override;
  std::function<void()> actionForKey(const KeyInput& key) override;
  void layoutSubviews() override;

 private:
  CGPoint lastTouch_{-1000, -1000};  // while it was open
};
