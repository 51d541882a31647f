// A finger takes the top screen along. It is popped as soon as it moves, and comes back when the finger turns back.
#include <algorithm>

#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Controllers/BackSwipe.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

void PulledScreen::moveTo(CGFloat x) const {
  auto frame = screen->view()->frame();
  screen->view()->setFrame({{x, frame.origin.y}, frame.size});
}

Ref<UIGestureRecognizer> UINavigationController::interactivePopGestureRecognizer() const { return swipe_; }

bool UINavigationController::mayBePulled() const {
  return isHere() && stack_->count() > 1 && !movement_.isUnderWay() &&
         !topViewController()->navigationItem()->hidesBackButton();
}
void UINavigationController::followFinger() {
  auto finger = as<UIPanGestureRecognizer>(swipe_);
  CGFloat way = std::max(0.0, finger->translationInView(view()).x);
  constexpr double further = 0.2;  // seconds that a screen would go on by itself
  bool leaves = way + finger->velocityInView(view()).x * further > view()->bounds().size.width / 2;
  switch (finger->state()) {
    case UIGestureRecognizerStateBegan: beginPull(); [[fallthrough]];
    case UIGestureRecognizerStateChanged:
      if (pull_ && pull_->next == stack_) pull_->moveTo(way);
      break;
    default: endPull(leaves && finger->state() == UIGestureRecognizerStateEnded);
  }
}
void UINavigationController::beginPull() {
  auto below = stack_->count() > 1 ? stack_[stack_->count() - 2] : Object();
  pull_ = std::make_shared<PulledScreen>(PulledScreen{topViewController(), stack_, {}, {}});
  popViewControllerAnimated(true);
  pull_->next = stack_;
  if (pull_->arrived && topViewController() == below) return;
  pull_ = nullptr;  // something else goes first
  showItems(true);
}
void UINavigationController::endPull(bool leaves) {
  auto pull = std::exchange(pull_, nullptr);
  if (!pull || pull->next != stack_) return;  // another change has overtaken it
  // Where the one below has led on to another for a moment, the screen has gone already. It comes like a new one.
  if (!leaves && !pull->screen->isLeaving()) return show(pull->former, true);
  if (leaves)
    showItems(true);
  else
    returning_ = pull;
  CGFloat end = leaves ? view()->bounds().size.width : 0;
  UIView::animateWithDurationAnimationsCompletion(
      ScreenChange::duration, [&] { pull->moveTo(end); },
      [self = Ref<UINavigationController>(this), pull, leaves](bool) {
        if (leaves) return pull->arrived();
        if (self->returning_ == pull) self->comeBack();
      });
}
// Whoever pops means the screen that a finger still has, too.
void UINavigationController::takeBack() {
  if (pull_ && pull_->next) endPull(false);
  comeBack();
}
// A screen that the finger has given up is on the stack again, at the latest when somebody pushes or pops. Neither it
// nor the one below has arrived anywhere: they hear that they turn on their way.
void UINavigationController::comeBack() {
  auto pull = std::exchange(returning_, nullptr);
  if (!pull) return;
  if (pull->next != stack_) return pull->arrived();
  change("viewControllers", [&] { stack_ = pull->former; });
  showItems(false);
  movement_.begin([screen = pull->screen, self = Ref<UINavigationController>(this)] {
    if (self->isShown()) {
      self->shown_->beginAppearanceTransitionAnimated(false, true);
      screen->beginAppearanceTransitionAnimated(true, true);
    }
    self->exchangeTop(screen, 1, false, [=] { screen->didMoveToParentViewController(self); });
  });
}
