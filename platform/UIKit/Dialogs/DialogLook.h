// How everything looks that comes up in front of a screen. Its colours are chosen for dark screens, and can be read on
// light ones. For the sources of dialogs only.
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"
#include "platform/UIKit/Controls/UIButton.h"

struct DialogLook {
  static Ref<UIColor> paper();
  static Ref<UIColor> pressedPaper();
  static Ref<UIColor> line();  // between parts, and around all
  static Ref<UIColor> text();
  static Ref<UIColor> quietText();

  static constexpr CGFloat buttonHeight = 44, radius = 12;
  enum class Role { Choice, Preferred, Destroys };  // the preferred one stands in bold
  static Ref<UIButton> createButton(const String& title, Role role);
  static void setRole(UIButton& button, Role role);

  // The tint of the innermost screen that it shows: dialogs have the accent of what they belong to. Empty for a screen
  // that is still to come.
  static Ref<UIColor> accentColorOf(const Ref<UIViewController>& controller);
};
