/*
 * Supplies the colours and buttons that dialogs share. `createButton` sets up what the buttons
 * have in common and leaves the font and the title colour to `setRole`, which can be called again
 * later, as `AlertPanel` does once it knows which button is bold.
 */
#include "platform/UIKit/Dialogs/DialogStyle.h"

#include "platform/Graphics/UIGraphics.h"
#include "platform/Runtime/Values/NSArray.h"

Ref<UIColor> DialogStyle::backgroundColor() { return UIColor::colorWithRedGreenBlueAlpha(0.155, 0.163, 0.2, 1); }
Ref<UIColor> DialogStyle::pressedBackgroundColor() { return UIColor::colorWithRedGreenBlueAlpha(0.22, 0.23, 0.275, 1); }
Ref<UIColor> DialogStyle::separatorColor() { return UIColor::colorWithRedGreenBlueAlpha(0.29, 0.3, 0.35, 1); }
Ref<UIColor> DialogStyle::textColor() { return UIColor::colorWithWhiteAlpha(0.94, 1); }
Ref<UIColor> DialogStyle::secondaryTextColor() { return UIColor::colorWithWhiteAlpha(0.72, 1); }

static Ref<UIImage> imageOfColor(const Ref<UIColor>& color) {
  // One opaque pixel is enough, since the button stretches its background image. The image must be
  // taken before the context ends.
  UIGraphicsBeginImageContextWithOptions({1, 1}, true, 1);
  color->setFill();
  CGContextFillRect(UIGraphicsGetCurrentContext(), {{}, {1, 1}});
  auto image = UIGraphicsGetImageFromCurrentImageContext();
  UIGraphicsEndImageContext();
  return image;
}
Ref<UIButton> DialogStyle::createButton(const String& title, Role role) {
  auto button = UIButton::buttonWithType(UIButtonTypeSystem);
  button->setTitleForState(title, UIControlStateNormal);
  auto label = button->titleLabel();
  // Long titles shrink to no less than 60 percent, from 17 to 10.2 points.
  label->setAdjustsFontSizeToFitWidth(true);
  label->setMinimumScaleFactor(0.6);
  label->setTextAlignment(NSTextAlignmentCenter);
  constexpr CGFloat gap = 4;
  button->setContentEdgeInsets({0, gap, 0, gap});
  button->setBackgroundColor(backgroundColor());
  // A button has one background colour for all states but an image for each, so the pressed colour
  // has to be an image.
  button->setBackgroundImageForState(imageOfColor(pressedBackgroundColor()), UIControlStateHighlighted);
  setRole(*button, role);
  return button;
}
void DialogStyle::setRole(UIButton& button, Role role) {
  button.titleLabel()->setFont(role == Role::Preferred ? UIFont::boldSystemFontOfSize(17)
                                                       : UIFont::systemFontOfSize(17));
  static auto& warning = *new Ref<UIColor>(UIColor::colorWithRedGreenBlueAlpha(1, 0.41, 0.38, 1));
  // Null also removes the red of an earlier role.
  button.setTitleColorForState(role == Role::Destructive ? warning : nullptr, UIControlStateNormal);
}

Ref<UIColor> DialogStyle::accentColorOf(const Ref<UIViewController>& controller) {
  if (!controller || !controller->isViewLoaded()) return {};
  for (auto& c : controller->childViewControllers()->copied()) {
    auto child = as<UIViewController>(c);
    // Checks `isViewLoaded` first, because asking for the view would load it. The first child in a
    // window is followed down to its own children, and the others aren't considered.
    if (child->isViewLoaded() && child->view()->window()) return accentColorOf(child);
  }
  return controller->view()->window() ? controller->view()->tintColor() : nullptr;
}
