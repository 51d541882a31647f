// What happens while a finger drags the content aside, and when it lets go.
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

// ---- while it moves

void Swipable::scrollViewDidScroll(ScrollView scroll) {
  if (scroll != scrollView()) return;  // the cell is on its way to another item
  auto at = scroll->contentOffset();
  for (auto& side : sides()) {  // they stay at the edges
    auto size = scroll->bounds().size;
    auto own = width(*side.buttons);
    side.buttons->setFrame({{side.isLeft() ? at.x : size.width - own + at.x, 0}, {own, size.height}});
  }
  if (isAnimatingPendingAction()) return;
  for (auto& side : sides()) side.isSingle() ? presentReachedAction(side) : layOutButtons(side);
  lastScrollOffset_ = at;
}
void Swipable::layOutButtons(const Side& side) {
  auto scroll = scrollView();
  int at = 0;
  forEachAction(side, [&](auto& action, auto& button) {
    if (!action->enabled()) return;
    auto size = scroll->bounds().size;
    button->setFrame({{CGFloat(at), 0}, {button->sizeThatFits(size).width, size.height}});
    button->setHidden(false);
    at = int(at + width(*button));
  });
}

// One more for each width of the container that the content is dragged.
void Swipable::presentReachedAction(const Side& side) {
  auto scroll = scrollView();
  auto away = scroll->contentOffset().x * side.way;
  Ref<Action> reached;
  if (away > 0 && scroll->isTracking()) {
    int64_t needed = 0;
    forEachAction(side, [&](auto& action, auto&) {
      if (!action->enabled()) return;
      needed += int64_t(width(*side.buttons));
      if (away >= CGFloat(needed)) reached = action;
    });
  }
  if (auto former = currentAction(side); former != reached)
    presentsSingleActionPreviousActionLeftDirection(reached, former, side.isLeft(),
                                                    scroll->contentOffset().x - lastScrollOffset_.x);
}
// It slides in on one side while the former one leaves on the other.
void Swipable::presentsSingleActionPreviousActionLeftDirection(const Ref<Action>& action, const Ref<Action>& previous,
                                                               bool left, double direction) {
  auto side = sides()[left ? 0 : 1];
  auto fresh = buttonForAction(side, action), former = buttonForAction(side, previous);
  left ? setCurrentLeftAction(action) : setCurrentRightAction(action);
  bool fromRight = left ? direction >= 0 : direction > 0;
  CGSize size{width(*side.buttons), scrollView()->bounds().size.height};
  auto begin = fromRight ? size.width : -size.width;
  if (fresh) {
    fresh->setHidden(false);
    UIView::performWithoutAnimation([&] { fresh->setFrame({{begin, 0}, size}); });
  }
  UIView::animateWithDurationAnimationsCompletion(
      swiping::animationDuration,
      [&] {
        if (fresh) fresh->setFrame({{}, size});
        if (former) former->setFrame({{-begin, 0}, size});
      },
      [self = Ref<Swipable>(this), former, previous, left](bool) {
        if (former && (left ? self->currentLeftAction() : self->currentRightAction()) != previous)
          former->setHidden(true);
      });
}
void Swipable::dismissAllSingleActionsNonAnimated() {
  setCurrentLeftAction(nullptr);
  setCurrentRightAction(nullptr);
  for (auto& side : sides()) {
    if (!side.isSingle()) continue;
    CGSize size{width(*side.buttons), scrollView()->bounds().size.height};
    forEachAction(side, [&](auto&, auto& button) { button->setFrame({{side.way * size.width, 0}, size}); });
  }
}

// ---- when the finger lets go

void Swipable::setButtonsTouchable(const Side& side, bool touchable) {
  forEachAction(side, [&](auto&, auto& button) { button->setUserInteractionEnabled(touchable); });
}
void Swipable::scheduleClosing() {
  DispatchQueue::mainQueue()->async([self = Ref<Swipable>(this)] {
    if (auto scroll = self->scrollView()) scroll->setContentOffsetAnimated({}, true);
  });
}
void Swipable::scrollViewWillEndDraggingWithVelocityTargetContentOffset(ScrollView scroll, CGPoint velocity,
                                                                        CGPoint& target) {
  if (isAnimatingPendingAction() || scroll != scrollView()) return;
  auto at = target = scroll->contentOffset();
  auto all = sides();
  auto leadsTo = [&](const Side& side) { return at.x * side.way > 0 || velocity.x * side.way > 0; };
  if (std::any_of(all.begin(), all.end(), [&](auto& side) { return side.isSingle() && leadsTo(side); })) {
    for (auto& action : {currentLeftAction(), currentRightAction()})
      if (action && action->action()) return triggerAction(action);
  } else {
    for (auto& side : all) {
      auto away = at.x * side.way, speed = velocity.x * side.way, open = width(*side.buttons);
      if (!side.staysOpen() || away <= 0 || !(speed > 0 || (speed == 0 && away > open / 2))) continue;
      target = {side.way * open, 0};
      return setButtonsTouchable(side, true);
    }
  }
  target = {};
  for (auto& side : all) setButtonsTouchable(side, false);
  scheduleClosing();
}

// ---- an action

void Swipable::triggerAction(const Ref<Action>& action) {
  KeepAlive alive(this);
  if (action->actionAnimation())
    return DispatchQueue::mainQueue()->async([self = Ref<Swipable>(this), action] { self->runAnimatedAction(action); });
  if (auto run = action->action()) run();
  DispatchQueue::mainQueue()->async([self = Ref<Swipable>(this)] {
    self->setCurrentLeftAction(nullptr);
    self->setCurrentRightAction(nullptr);
    self->setIsAnimatingPendingAction(false);
  });
  scheduleClosing();
}
void Swipable::runAnimatedAction(const Ref<Action>& action) {
  auto animation = action->actionAnimation();
  if (!animation || !scrollView() || isAnimatingPendingAction()) return;
  auto all = sides();
  bool isLeft = leftActions() && leftActions()->actions()->indexOfObjectIdenticalTo(action) != NSNotFound;
  all[isLeft ? 1 : 0].buttons->setHidden(true);
  setIsAnimatingPendingAction(true);
  scrollView()->setScrollEnabled(false);
  animation(this, buttonForAction(all[isLeft ? 0 : 1], action), [self = Ref<Swipable>(this), action] {
    if (auto run = action->action()) run();
    performBlockAfterDelay(
        self, [self = self.get()] { self->finishAnimatedAction(); }, swiping::animationDuration);
  });
}
void Swipable::finishAnimatedAction() {
  if (scrollView()) {
    scrollView()->setScrollEnabled(enabled());
    for (auto& side : sides()) side.buttons->setHidden(!enabled());
    dismissAllSingleActionsNonAnimated();
  }
  setIsAnimatingPendingAction(false);
}

// ---- a tap closes what is open, and selects what is closed

static constexpr Attached<Ref<UITapGestureRecognizer>> tapOfItem{"tapOfSwipableItem"};
void Swipable::setupTapGestureRecognizer() {
  auto content = scrollContentView();
  if (auto former = tapOfItem(*content)) content->removeGestureRecognizer(former);
  auto tap = gestureRecognizerWithBlock<UITapGestureRecognizer>(
      [weak = Weak<Swipable>(this)](auto&) {
        if (auto self = weak.get()) self->handleTapGesture();
      },
      [](auto& recognizer) {
        auto view = recognizer->view();
        return !is<UIControl>(view->hitTestWithEvent(recognizer->locationInView(view), nullptr));
      });
  content->addGestureRecognizer(tap);
  tapOfItem.set(*content, tap);
}
void Swipable::handleTapGesture() {
  if (isAnimatingPendingAction() || !scrollView()) return;
  if (scrollView()->contentOffset().x != 0) return scheduleClosing();
  if (auto list = as<ListView>(contentView())) list->choose(as<ListCell>(contentViewCell()));
}
