/*
 * Sets up actions and their groups, and supplies the predefined animations. An animation is stored
 * as a function that receives the content controller, the button and a completion callback, and it
 * moves the content through the controller's scroll view. The predefined ones call the completion
 * once their last step is reached, and the controller then runs the action. Choosing a style
 * replaces an animation that was set before.
 */
#include "framework/Classes/UI/Public/Collection/QWSwipableCollectionCellAction.h"

#include <cmath>

#include "framework/Classes/UI/Public/Collection/QWSwipableCollectionCellContentViewController.h"
#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"
#include "platform/UIKit/Controls/UIButton.h"

IMPLEMENT(QWSwipableCollectionCellAction)
IMPLEMENT(QWSwipableCollectionCellActionGroup)

void QWSwipableCollectionCellActionGroup::init(Style style, const Array& actions) {
  NSObject::init();
  setStyle(style);
  setActions(actions);
}
void QWSwipableCollectionCellAction::init(const String& name, Style style, const Action& action) {
  NSObject::init();
  setName(name);
  setAction(action);
  setEnabled(true);
  setAnimationStyle(style);
}

void QWSwipableCollectionCellAction::setAnimationStyle(Style style) {
  switch (style) {
    // Without an animation, the controller runs the action directly when it is triggered.
    case QWSwipableCollectionCellActionAnimationStyleNone: return setActionAnimation(nullptr);
    case QWSwipableCollectionCellActionAnimationStyleSwipeContentLeft: return setupSwipeContentAnimationToLeft(true);
    case QWSwipableCollectionCellActionAnimationStyleSwipeContentRight: return setupSwipeContentAnimationToLeft(false);
    case QWSwipableCollectionCellActionAnimationStyleBoundAndHighlight: return setupBoundAndHighlightAnimation();
  }
}

// Moves the content out of the cell. It stays there until the cell shows an item again.
void QWSwipableCollectionCellAction::setupSwipeContentAnimationToLeft(bool toLeft) {
  setActionAnimation([toLeft](auto& content, auto&, auto& completion) {
    constexpr double duration = 0.4;
    auto scroll = content->scrollView();
    auto distance = width(*scroll);
    // The inset grows by the width of the scroll view, so that the final offset lies within the
    // scrollable range. With a width of 320 and a right inset of 80, the inset becomes 400 and the
    // content moves to offset 320.
    auto inset = scroll->contentInset();
    (toLeft ? inset.right : inset.left) += distance;
    scroll->setContentInset(inset);
    // The completion is captured by value, because it is called long after this function and its
    // reference parameters are gone.
    UIView::animateWithDurationAnimationsCompletion(
        duration,
        [&] {
          scroll->setContentOffset({toLeft ? distance : -distance, 0});
        },
        [completion](bool) { completion(); });
  });
}

static void flashButton(const Ref<UIButton>& button, const std::function<void()>& onEnd) {
  auto animateHighlight = [button](bool on, auto then) {
    UIView::animateWithDurationAnimationsCompletion(
        swiping::animationDuration, [&] { button->setHighlighted(on); }, then);
  };
  // The second animation starts when the first one ends, so the flash takes 2 * 0.25 seconds
  // before onEnd is called.
  animateHighlight(true, [animateHighlight, onEnd](bool) { animateHighlight(false, [onEnd](bool) { onEnd(); }); });
}
// Opens the content with a small bounce, highlights the button, and closes the content again.
void QWSwipableCollectionCellAction::setupBoundAndHighlightAnimation() {
  setActionAnimation([](auto& content, auto& button, auto& completion) {
    auto scroll = content->scrollView();
    // The container of the left buttons starts at x = 0 in a closed item, and further left in an
    // open one. The container of the right buttons starts at the cell's width minus its own width,
    // plus the scroll offset.
    bool isRight = x(*button->superview()) > 0;
    bool bounces = scroll->bounces();
    scroll->setBounces(false);
    CGFloat open =
        isRight ? width(*content->rightActionsViewContainer()) : -width(*content->leftActionsViewContainer());
    auto moveTo = [scroll](CGFloat x) { return [scroll, x] { scroll->setContentOffset({x, 0}); }; };
    auto onEnd = [scroll, bounces, completion] {
      scroll->setBounces(bounces);
      // The content only starts to close here. The completion follows at once, so the action runs
      // while the content is still moving back.
      scroll->setContentOffsetAnimated({}, true);
      completion();
    };
    UIView::animateKeyframesWithDurationDelayOptionsAnimationsCompletion(
        swiping::animationDuration, 0, 0,
        [&] {
          auto frame = UIView::addKeyframeWithRelativeStartTimeRelativeDurationAnimations;
          frame(0, 0.5, moveTo(open));
          // With a container 80 wide, the content goes to 80, on to 88 and back to 80. The three
          // steps take 50%, 40% and 10% of the duration.
          frame(0.5, 0.4, moveTo(open * (1 + swiping::bounceVsDistanceRatio)));
          frame(0.9, 0.1, moveTo(open));
        },
        [=](bool) {
          scroll->setContentOffset({open, 0});
          flashButton(button, onEnd);
        });
  });
}
