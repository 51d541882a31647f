// The part of QWSwipableCollectionCellContentViewController that handles dragging and runs the actions.
#include <algorithm>
#include <cmath>

#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectInvocation.h"
#include "framework/Classes/UI/Public/Collection/QWSwipableCollectionCellContentViewController.h"
#include "framework/Classes/UI/Public/Gestures/UIGestureRecognizer+BlockBasedInterface.h"
#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Gestures/UITapGestureRecognizer.h"
#include "platform/UIKit/Lists/ListView.h"

using Swipable = QWSwipableCollectionCellContentViewController;

// ---- dragging

void Swipable::scrollViewDidScroll(ScrollView scroll) {
  if (scroll != scrollView()) return;  // the cell no longer belongs to this item
  auto offset = scroll->contentOffset();
  for (auto& side : sides()) {  // keeps the buttons at the edges of the cell
    auto size = scroll->bounds().size;
    auto containerWidth = width(*side.buttonContainer);
    // Adding the offset cancels the scrolling. In a cell 320 wide with a container of 80, the
    // right container is at 240 when closed and at 320 for an offset of 80, which is 240 on the
    // screen again.
    side.buttonContainer->setFrame(
        {{side.isLeft() ? offset.x : size.width - containerWidth + offset.x, 0}, {containerWidth, size.height}});
  }
  // While an action is animated, the containers still follow the edges, but the buttons inside
  // them and the current actions are left alone.
  if (isAnimatingPendingAction()) return;
  for (auto& side : sides()) side.showsSingleAction() ? presentReachedAction(side) : layOutButtons(side);
  lastScrollOffset_ = offset;
}
void Swipable::layOutButtons(const Side& side) {
  auto scroll = scrollView();
  int left = 0;
  forEachAction(side, [&](auto& action, auto& button) {
    if (!action->enabled()) return;
    auto size = scroll->bounds().size;
    button->setFrame({{CGFloat(left), 0}, {button->sizeThatFits(size).width, size.height}});
    button->setHidden(false);
    // Positions are cut to whole numbers like the widths in resizeContainerAndReturnButtonWidth:
    // after a button 60.5 wide, the next one starts at 60.
    left = int(left + width(*button));
  });
}

// Shows the action for the current drag distance. Dragging the content further by the width of the button container
// reaches the next action.
void Swipable::presentReachedAction(const Side& side) {
  auto scroll = scrollView();
  auto distance = scroll->contentOffset().x * side.sign;
  Ref<Action> reachedAction;
  // Multiplying by the sign makes the distance positive for the side that is being revealed.
  // Without a finger on the view no action counts as reached, so the button shown last slides out.
  if (distance > 0 && scroll->isTracking()) {
    int64_t neededDistance = 0;
    forEachAction(side, [&](auto& action, auto&) {
      if (!action->enabled()) return;
      neededDistance += int64_t(width(*side.buttonContainer));
      // With a container 100 wide, nothing is reached at 99, the first enabled action from 100 on
      // and the second from 200 on. Beyond that, the last one remains.
      if (distance >= CGFloat(neededDistance)) reachedAction = action;
    });
  }
  // The previous action is copied, because currentAction returns a reference to the property that
  // the call below changes.
  if (auto previousAction = currentAction(side); previousAction != reachedAction)
    presentsSingleActionPreviousActionLeftDirection(reachedAction, previousAction, side.isLeft(),
                                                    scroll->contentOffset().x - lastScrollOffset_.x);
}
// The new action slides in from one side, while the previous one slides out on the other side.
void Swipable::presentsSingleActionPreviousActionLeftDirection(const Ref<Action>& action, const Ref<Action>& previous,
                                                               bool left, double direction) {
  auto side = sides()[left ? 0 : 1];
  auto newButton = buttonForAction(side, action), previousButton = buttonForAction(side, previous);
  // Set before the animation, because its completion block compares against the current action.
  left ? setCurrentLeftAction(action) : setCurrentRightAction(action);
  // The buttons move with the content: if the offset grows, the new one enters from the right. An
  // unchanged offset counts as dragging back towards the closed position, which is to the right
  // for the left side and to the left for the right side.
  bool fromRight = left ? direction >= 0 : direction > 0;
  CGSize size{width(*side.buttonContainer), scrollView()->bounds().size.height};
  auto startX = fromRight ? size.width : -size.width;
  if (newButton) {
    newButton->setHidden(false);
    // Puts the button at its starting position at once, so that only the way from there to 0 is
    // animated.
    UIView::performWithoutAnimation([&] { newButton->setFrame({{startX, 0}, size}); });
  }
  UIView::animateWithDurationAnimationsCompletion(
      swiping::animationDuration,
      [&] {
        if (newButton) newButton->setFrame({{}, size});
        if (previousButton) previousButton->setFrame({{-startX, 0}, size});
      },
      [self = Ref<Swipable>(this), previousButton, previous, left](bool) {
        // The finger may have returned to the previous action during the animation. Its button is
        // then in use again and must stay visible.
        if (previousButton && (left ? self->currentLeftAction() : self->currentRightAction()) != previous)
          previousButton->setHidden(true);
      });
}
void Swipable::dismissAllSingleActionsNonAnimated() {
  setCurrentLeftAction(nullptr);
  setCurrentRightAction(nullptr);
  for (auto& side : sides()) {
    if (!side.showsSingleAction()) continue;
    CGSize size{width(*side.buttonContainer), scrollView()->bounds().size.height};
    // Parks the buttons just outside their container, at minus its width on the left and plus its
    // width on the right, where they are clipped.
    forEachAction(side, [&](auto&, auto& button) { button->setFrame({{side.sign * size.width, 0}, size}); });
  }
}

// ---- lifting the finger

void Swipable::setButtonsTouchable(const Side& side, bool touchable) {
  forEachAction(side, [&](auto&, auto& button) { button->setUserInteractionEnabled(touchable); });
}
void Swipable::scheduleHidingButtons() {
  // Waits for the next turn of the main queue, so that closing begins after the current callback
  // has returned. The cell may have gone to another item by then, so the scroll view is looked up
  // again.
  DispatchQueue::mainQueue()->async([self = Ref<Swipable>(this)] {
    if (auto scroll = self->scrollView()) scroll->setContentOffsetAnimated({}, true);
  });
}
void Swipable::scrollViewWillEndDraggingWithVelocityTargetContentOffset(ScrollView scroll, CGPoint velocity,
                                                                        CGPoint& target) {
  if (isAnimatingPendingAction() || scroll != scrollView()) return;
  // Makes the current position the target, so that the content doesn't glide on when an action is
  // triggered below.
  auto offset = target = scroll->contentOffset();
  auto bothSides = sides();
  auto isTowards = [&](const Side& side) { return offset.x * side.sign > 0 || velocity.x * side.sign > 0; };
  if (std::any_of(bothSides.begin(), bothSides.end(),
                  [&](auto& side) { return side.showsSingleAction() && isTowards(side); })) {
    // An action without a function to run is passed over, and the item closes.
    for (auto& action : {currentLeftAction(), currentRightAction()})
      if (action && action->action()) return triggerAction(action);
  } else {
    for (auto& side : bothSides) {
      auto distance = offset.x * side.sign, speed = velocity.x * side.sign, openDistance = width(*side.buttonContainer);
      // A flick towards the side opens it at any distance, and a flick back closes it. Without
      // speed, more than half must be visible: a container 140 wide opens at 71 but closes at 70.
      if (!side.staysOpen() || distance <= 0 || !(speed > 0 || (speed == 0 && distance > openDistance / 2))) continue;
      target = {side.sign * openDistance, 0};
      return setButtonsTouchable(side, true);
    }
  }
  target = {};
  for (auto& side : bothSides) setButtonsTouchable(side, false);
  scheduleHidingButtons();
}

// ---- running an action

void Swipable::triggerAction(const Ref<Action>& action) {
  // The action may remove the item from its list and thereby release the last reference to this
  // controller while the method is still running.
  KeepAlive alive(this);
  if (action->actionAnimation())
    return DispatchQueue::mainQueue()->async([self = Ref<Swipable>(this), action] { self->runAnimatedAction(action); });
  if (auto run = action->action()) run();
  // The main queue works in order, so this reset comes before the closing that is scheduled below.
  DispatchQueue::mainQueue()->async([self = Ref<Swipable>(this)] {
    self->setCurrentLeftAction(nullptr);
    self->setCurrentRightAction(nullptr);
    self->setIsAnimatingPendingAction(false);
  });
  scheduleHidingButtons();
}
void Swipable::runAnimatedAction(const Ref<Action>& action) {
  auto animation = action->actionAnimation();
  // Checked here and not in triggerAction, because the cell may have gone or another animation may
  // have begun before the queue got to this call. A second quick tap is dropped this way.
  if (!animation || !scrollView() || isAnimatingPendingAction()) return;
  auto bothSides = sides();
  bool isLeft = leftActions() && leftActions()->actions()->indexOfObjectIdenticalTo(action) != NSNotFound;
  // Hides the opposite side, so that its buttons don't show behind the moving content. An action
  // that isn't in the left group counts as a right one.
  bothSides[isLeft ? 1 : 0].buttonContainer->setHidden(true);
  // Must be set before the animation starts, since the animation moves the scroll view and
  // scrollViewDidScroll would otherwise rearrange the buttons.
  setIsAnimatingPendingAction(true);
  scrollView()->setScrollEnabled(false);
  animation(this, buttonForAction(bothSides[isLeft ? 0 : 1], action), [self = Ref<Swipable>(this), action] {
    if (auto run = action->action()) run();
    // Leaves 0.25 seconds for the content to move back before swiping is possible again.
    performBlockAfterDelay(
        self, [self = self.get()] { self->finishAnimatedAction(); }, swiping::animationDuration);
  });
}
void Swipable::finishAnimatedAction() {
  if (scrollView()) {
    scrollView()->setScrollEnabled(enabled());
    for (auto& side : sides()) side.buttonContainer->setHidden(!enabled());
    dismissAllSingleActionsNonAnimated();
  }
  // Cleared even if the cell is gone, because the item could otherwise not be swiped or tapped
  // when it is shown again. It comes last, since it also starts a postponed layout.
  setIsAnimatingPendingAction(false);
}

// ---- taps: close an open item, and select a closed one

static constexpr Attached<Ref<UITapGestureRecognizer>> tapRecognizerOfItem{"tapOfSwipableItem"};
void Swipable::setupTapGestureRecognizer() {
  auto content = scrollContentView();
  // The content view is reused with its cell, so the recognizer of the previous item is removed.
  // Otherwise one tap would reach the controllers of both items.
  if (auto previousTap = tapRecognizerOfItem(*content)) content->removeGestureRecognizer(previousTap);
  auto tap = gestureRecognizerWithBlock<UITapGestureRecognizer>(
      [weak = Weak<Swipable>(this)](auto&) {
        if (auto self = weak.get()) self->handleTapGesture();
      },
      [](auto& recognizer) {
        auto view = recognizer->view();
        // A tap that lands on a control inside the content is left to that control.
        return !is<UIControl>(view->hitTestWithEvent(recognizer->locationInView(view), nullptr));
      });
  content->addGestureRecognizer(tap);
  tapRecognizerOfItem.set(*content, tap);
}
void Swipable::handleTapGesture() {
  if (isAnimatingPendingAction() || !scrollView()) return;
  // A tap on an open item only closes it; selecting takes another tap once the offset is 0.
  if (scrollView()->contentOffset().x != 0) return scheduleHidingButtons();
  if (auto list = as<ListView>(contentView())) list->selectTappedCell(as<ListCell>(contentViewCell()));
}
