// The button that shows a bar button item, or the back button of a navigation bar.
#pragma once
#include "platform/UIKit/Bars/UIBarButtonItem.h"
#include "platform/UIKit/Controls/UIButton.h"

class UINavigationButton : public UIButton {
  OBJECT(UINavigationButton, UIButton)
  static Ref<UINavigationButton> buttonFor(const Ref<UIBarButtonItem>& item);
  static Ref<UINavigationButton> backButton(const String& title, const Object& target, Selector action);
  void tintColorDidChange() override;
  void endTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>& event) override;
  void cancelTrackingWithEvent(const Ref<UIEvent>& event) override;
  void press();
  OPERATION("press", press)

 private:
  void updateIcon();
  void layOutBar();
  Ref<UIBarButtonItem> item_;  // null for the back button
};
