#include "platform/UIKit/Dialogs/UIAlertController.h"

#include <cmath>

#include "platform/Runtime/Values/NSArray.h"
#include "platform/UIKit/Dialogs/AlertPanel.h"
#include "platform/UIKit/Dialogs/DialogStyle.h"

IMPLEMENT(UIAlertController)

Ref<UIAlertController> UIAlertController::alertControllerWithTitleMessagePreferredStyle(const String& title,
                                                                                        const String& message,
                                                                                        UIAlertControllerStyle) {
  auto alert = make<UIAlertController>();
  alert->setTitle(title);
  alert->setMessage(message);
  return alert;
}

Array UIAlertController::actions() const {
  return make<NSArray>(std::vector<Object>(actions_.begin(), actions_.end()));
}
void UIAlertController::addAction(const Ref<UIAlertAction>& action) { actions_.push_back(action); }

void UIAlertController::press(const Ref<UIControl>& button) {
  view()->setUserInteractionEnabled(false);  // further presses are ignored while the alert closes
  chooseAction(actions_[size_t(button->tag())]);
}
void UIAlertController::chooseAction(const Ref<UIAlertAction>& action) {
  dismissViewControllerAnimatedCompletion(true, [action] { action->runHandler(); });
}

// ---- appearance

void UIAlertController::loadView() { setView(make<AlertPanel>()); }
void UIAlertController::viewWillAppear(bool animated) {
  UIViewController::viewWillAppear(animated);
  auto panel = as<AlertPanel>(view());
  panel->setTintColor(DialogStyle::accentColorOf(presentingViewController()));
  panel->setUserInteractionEnabled(true);
  panel->setTexts(title(), message());
  panel->setButtons(actions_, preferredAction(), this, "press:");
}
CGRect UIAlertController::presentedFrameIn(CGRect bounds) const {
  auto size = view()->sizeThatFits(bounds.size);
  return {{std::round((bounds.size.width - size.width) / 2), std::round((bounds.size.height - size.height) / 2)}, size};
}
void UIAlertController::layOutPresentedView(CGRect bounds, bool isDismissed) {
  constexpr CGFloat larger = 1.15;
  view()->setTransform({});
  view()->setFrame(presentedFrameIn(bounds));
  view()->setAlpha(isDismissed ? 0 : 1);
  if (isDismissed && isShown()) view()->setTransform(CGAffineTransformMakeScale(larger, larger));
}
