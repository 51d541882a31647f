#include "platform/UIKit/Dialogs/UIAlertView.h"

#include "platform/CoreAnimation/CAAnimation.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Dialogs/AlertPanel.h"
#include "platform/UIKit/Dialogs/DialogStyle.h"
#include "platform/UIKit/Dialogs/UIAlertController.h"
#include "platform/UIKit/Text/Keyboard.h"

IMPLEMENT(UIAlertView)

void UIAlertView::init(const String& title, const String& message, const Ref<UIAlertViewDelegate>& delegate,
                       const String& cancelButtonTitle, const Array& otherButtonTitles) {
  super::init();
  setTitle(title);
  setMessage(message);
  setDelegate(delegate);
  if (cancelButtonTitle) setCancelButtonIndex(addButtonWithTitle(cancelButtonTitle));
  for (auto& other : otherButtonTitles ? otherButtonTitles : arrayOf()) addButtonWithTitle(as<NSString>(other));
}
int64_t UIAlertView::addButtonWithTitle(const String& title) {
  buttons_.push_back(title);
  return int64_t(buttons_.size()) - 1;
}

namespace {
// Each button's action calls the delegate and then closes the alert, so this controller only has to run the action.
class AlertViewController : public UIAlertController {
  OBJECT(AlertViewController, UIAlertController)
  void chooseAction(const Ref<UIAlertAction>& action) override { action->runHandler(); }
};
IMPLEMENT(AlertViewController)

Ref<UIColor> accentColorIn(UIWindow& window) {
  auto screens = window.controllers();
  for (auto screen = screens.rbegin(); screen != screens.rend(); ++screen)
    if (auto accent = DialogStyle::accentColorOf(*screen)) return accent;
  return window.tintColor();
}
}  // namespace

void UIAlertView::show() {
  if (window_) return;
  controller_ = make<AlertViewController>();
  controller_->setTitle(title());
  controller_->setMessage(message());
  for (size_t i = 0; i < buttons_.size(); ++i) {
    auto index = int64_t(i);
    auto style = index == cancelButtonIndex() ? UIAlertActionStyleCancel : UIAlertActionStyleDefault;
    auto action =
        UIAlertAction::actionWithTitleStyleHandler(buttons_[i], style, [this, index](auto&) { pressButton(index); });
    controller_->addAction(action);
    if (index == preferredButtonIndex()) controller_->setPreferredAction(action);
  }
  if (Keyboard::current().focusedText()) as<AlertPanel>(controller_->view())->lastTyped = CACurrentMediaTime();
  selfWhileShown_ = this;
  auto below = UIApplication::sharedApplication()->keyWindow();
  previousKeyWindow_ = below;
  window_ = make<UIWindow>(UIScreen::mainScreen()->bounds());
  window_->setWindowLevel(UIWindowLevelAlert);
  window_->setRootViewController(make<UIViewController>());
  if (below) window_->setTintColor(accentColorIn(*below));
  window_->makeKeyAndVisible();
  window_->rootViewController()->presentViewControllerAnimatedCompletion(controller_, true, nullptr);
}

void UIAlertView::pressButton(int64_t index) {
  if (auto listener = delegate()) listener->alertViewClickedButtonAtIndex(this, index);
  dismissWithClickedButtonIndexAnimated(index, true);
}
void UIAlertView::dismissWithClickedButtonIndexAnimated(int64_t index, bool animated) {
  auto closing = std::exchange(controller_, nullptr);
  if (!closing) return;
  closing->dismissViewControllerAnimatedCompletion(animated, [this, index] {
    auto self = std::exchange(selfWhileShown_, nullptr);
    auto window = std::exchange(window_, nullptr);
    bool wasKeyWindow = window->isKeyWindow();  // false if another alert has been shown in front of this one
    window->setHidden(true);
    if (auto previous = previousKeyWindow_.get(); previous && wasKeyWindow) previous->makeKeyWindow();
    if (auto listener = delegate()) listener->alertViewDidDismissWithButtonIndex(self, index);
  });
}
