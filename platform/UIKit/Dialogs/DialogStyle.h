// Colours, sizes and buttons that alerts, action sheets, popovers and the callouts of maps have in common. The colours
// suit dark screens, and remain readable in front of light ones.
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"
#include "platform/UIKit/Controls/UIButton.h"

struct DialogStyle {
  static Ref<UIColor> backgroundColor();
  static Ref<UIColor> pressedBackgroundColor();
  static Ref<UIColor> separatorColor();  // colour of separators and outlines
  static Ref<UIColor> textColor();
  static Ref<UIColor> secondaryTextColor();

  static constexpr CGFloat buttonHeight = 44, radius = 12;
  enum class Role { Choice, Preferred, Destructive };  // a preferred button is bold, and a destructive one is red
  static Ref<UIButton> createButton(const String& title, Role role);
  static void setRole(UIButton& button, Role role);

  // Returns the tint colour of the innermost visible child of `controller`, so that a dialog has the same accent colour
  // as the screen behind it. Null if the controller isn't in a window yet.
  static Ref<UIColor> accentColorOf(const Ref<UIViewController>& controller);
};
