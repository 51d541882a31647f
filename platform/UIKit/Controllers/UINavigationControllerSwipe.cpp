// The part of UINavigationController that pops the top screen with a swipe.
#include <algorithm>

#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Controllers/BackSwipe.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

void SwipedScreen::moveTo(CGFloat x) const {
  auto frame = screen->view()->frame();
  screen->view()->setFrame({{x, frame.origin.y}, frame.size});
}

Ref<UIGestureRecognizer> UINavigationController::interactivePopGestureRecognizer() const { return swipeRecognizer_; }

bool UINavigationController::canSwipeBack() const {
  return hasAppeared() && stack_->count() > 1 && !transition_.isInProgress() &&
         !topViewController()->navigationItem()->hidesBackButton();
}
void UINavigationController::handleBackSwipe() {
  auto swipe = as<UIPanGestureRecognizer>(swipeRecognizer_);
  CGFloat distance = std::max(0.0, swipe->translationInView(view()).x);
  constexpr double glideTime = 0.2;  // seconds that the screen would keep moving by itself
  bool pops = distance + swipe->velocityInView(view()).x * glideTime > view()->bounds().size.width / 2;
  switch (swipe->state()) {
    case UIGestureRecognizerStateBegan: beginSwipeBack(); [[fallthrough]];
    case UIGestureRecognizerStateChanged:
      if (swipedScreen_ && swipedScreen_->stackAfter == stack_) swipedScreen_->moveTo(distance);
      break;
    default: endSwipeBack(pops && swipe->state() == UIGestureRecognizerStateEnded);
  }
}
void UINavigationController::beginSwipeBack() {
  auto below = stack_->count() > 1 ? stack_[stack_->count() - 2] : Object();
  swipedScreen_ = std::make_shared<SwipedScreen>(SwipedScreen{topViewController(), stack_, {}, {}});
  popViewControllerAnimated(true);
  swipedScreen_->stackAfter = stack_;
  if (swipedScreen_->finish && topViewController() == below) return;
  swipedScreen_ = nullptr;  // an override has prevented the pop, or its transition must wait
  updateBarItems(true);
}
void UINavigationController::endSwipeBack(bool pops) {
  auto swiped = std::exchange(swipedScreen_, nullptr);
  if (!swiped || swiped->stackAfter != stack_) return;  // another push or pop has come first
  // When the screen below was notified that it appears, it may have pushed and popped another one. Then the swiped
  // screen has disappeared completely, so it is pushed again.
  if (!pops && !swiped->screen->isTransitioningOut()) return showStack(swiped->stackBefore, true);
  if (pops)
    updateBarItems(true);
  else
    returningScreen_ = swiped;
  CGFloat end = pops ? view()->bounds().size.width : 0;
  UIView::animateWithDurationAnimationsCompletion(
      ScreenChange::duration, [&] { swiped->moveTo(end); },
      [self = Ref<UINavigationController>(this), swiped, pops](bool) {
        if (pops) return swiped->finish();
        if (self->returningScreen_ == swiped) self->putSwipedScreenBack();
      });
}
// Called before each pop, which would otherwise pop the screen below the swiped one.
void UINavigationController::cancelSwipeBack() {
  if (swipedScreen_ && swipedScreen_->stackAfter) endSwipeBack(false);
  putSwipedScreenBack();
}
// Puts the screen of a cancelled swipe back on the stack, when it has slid back or before the next push or pop. Neither
// this screen nor the one below has finished its transition, so both are notified that it is reversed.
void UINavigationController::putSwipedScreenBack() {
  auto swiped = std::exchange(returningScreen_, nullptr);
  if (!swiped) return;
  if (swiped->stackAfter != stack_) return swiped->finish();
  change("viewControllers", [&] { stack_ = swiped->stackBefore; });
  updateBarItems(false);
  transition_.runWhenIdle([screen = swiped->screen, self = Ref<UINavigationController>(this)] {
    if (self->isShown()) {
      self->shown_->beginAppearanceTransitionAnimated(false, true);
      screen->beginAppearanceTransitionAnimated(true, true);
    }
    self->replaceShownScreen(screen, 1, false, [=] { screen->didMoveToParentViewController(self); });
  });
}
