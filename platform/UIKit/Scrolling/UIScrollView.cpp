#include "platform/UIKit/Scrolling/UIScrollView.h"

#include <algorithm>
#include <cmath>

#include "platform/CoreAnimation/CAAnimation.h"
#include "platform/CoreAnimation/CADisplayLink.h"
#include "platform/CoreAnimation/CALayer.h"
#include "platform/CoreAnimation/CATransaction.h"
#include "platform/Foundation/RunLoops/NSTimer.h"
#include "platform/Graphics/UIColor.h"
#include "platform/Runtime/Exchangeable.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/UIKit/Gestures/DragGestureRecognizer.h"
#include "platform/UIKit/Gestures/Touches.h"

IMPLEMENT(UIScrollView)

namespace {
// Drags the content. A touch also stops the content if it is gliding.
class ScrollGestureRecognizer : public DragGestureRecognizer {
  OBJECT(ScrollGestureRecognizer, DragGestureRecognizer)
  bool leavesFingerToContent() const {
    auto touches = touchesDown();
    return !touches.empty() && touches[0]->view() != view() && touches[0]->isDeliveredToView();
  }

 protected:
  void touchesBegan() override {
    if (auto view = as<UIScrollView>(this->view())) view->setTouched(true);
    DragGestureRecognizer::touchesBegan();
  }
  // If one of several fingers moves, none of them may tap anything. That includes two fingers that pinch without
  // scrolling, and the resting thumb that holds the device.
  void touchesMoved() override {
    DragGestureRecognizer::touchesMoved();
    if (!isAnyOfSeveralFingersMoving()) return;
    for (auto& finger : fingersOnView())
      if (canCancelTouch(*finger)) Touches::cancelInView(finger);
  }
  void reset() override {
    if (auto view = as<UIScrollView>(this->view())) view->setTouched(false);
    DragGestureRecognizer::reset();
  }

 private:
  bool canCancelTouch(const UITouch& touch) {
    auto scrollView = as<UIScrollView>(view());
    if (!scrollView || (touch.isDeliveredToView() && !scrollView->canCancelContentTouches())) return false;
    auto inner = touch.view();
    while (inner && inner != scrollView && inner->gestureRecognizerShouldBegin(this)) inner = inner->superview();
    return inner == scrollView;
  }
};
IMPLEMENT(ScrollGestureRecognizer)

// The number of scroll views that are being dragged or gliding. While there are any, the main run loop is in its
// tracking mode.
int scrollingViews = 0;
void changeScrollingCount(int difference) {
  auto loop = NSRunLoop::mainRunLoop();
  if (!scrollingViews) loop->addCommonMode(UITrackingRunLoopMode);
  scrollingViews += difference;
  loop->setCurrentMode(scrollingViews ? UITrackingRunLoopMode : NSDefaultRunLoopMode);
}

constexpr CGFloat CGPoint::*axes[] = {&CGPoint::x, &CGPoint::y};
constexpr CGFloat CGSize::*lengths[] = {&CGSize::width, &CGSize::height};
constexpr ScrollLimits unlimited{{-HUGE_VAL, -HUGE_VAL}, {HUGE_VAL, HUGE_VAL}};

}  // namespace

UIScrollView::UIScrollView() {
  bounces_ = canCancelContentTouches_ = scrollsToTop_ = true;
  showsHorizontalScrollIndicator_ = showsVerticalScrollIndicator_ = true;
  decelerationRate_ = UIScrollViewDecelerationRateNormal;
}
void UIScrollView::init(CGRect frame) {
  UIView::init(frame);
  setClipsToBounds(true);
  pan_ = make<ScrollGestureRecognizer>(Object(this), "drag:");
  addGestureRecognizer(pan_);
}
void UIScrollView::dealloc() {
  if (dragging_) changeScrollingCount(-1);
  UIView::dealloc();
}
void UIScrollView::didMoveToWindow() {
  if (!window() && movement_ != Movement::None) finishMovement();
}
Ref<UIPanGestureRecognizer> UIScrollView::panGestureRecognizer() const { return pan_; }

// ---- content and offset

ScrollLimits UIScrollView::limits() const {
  CGPoint least{-contentInset_.left, -contentInset_.top};
  auto size = bounds().size, content = contentSize();
  return {least,
          {std::max(least.x, content.width + contentInset_.right - size.width),
           std::max(least.y, content.height + contentInset_.bottom - size.height)}};
}
bool UIScrollView::canScroll(bool vertically) const {
  auto [least, most] = limits();
  return vertically ? most.y > least.y || (bounces_ && alwaysBounceVertical_)
                    : most.x > least.x || (bounces_ && alwaysBounceHorizontal_);
}

// Functions of this class that move the content use `bounds().origin` instead of `contentOffset`, because subclasses
// can override the latter.
CGPoint UIScrollView::contentOffset() const { return bounds().origin; }
void UIScrollView::setContentOffset(CGPoint offset) {
  exchangeable<&UIScrollView::setContentOffset>(
      *this,
      [&](CGPoint offset) {
        if (!scrollsInternally_) stopMovement();
        if (offset == bounds().origin) return;
        change("contentOffset", [&] { UIView::setBounds({offset, bounds().size}); });
        if (!scrollsInternally_) {
          fingerOffset_ = offset;
          hasCaughtGlide_ = false;  // the caller has chosen this offset, so lifting the finger must not change it
        }
        layOutIndicators();
        setNeedsLayout();
        if (auto scrollDelegate = delegate()) scrollDelegate->scrollViewDidScroll(this);
      },
      offset);
}
void UIScrollView::scrollTo(CGPoint offset) {
  bool wasInternal = std::exchange(scrollsInternally_, true);
  setContentOffset(offset);
  scrollsInternally_ = wasInternal;
}
void UIScrollView::setContentOffsetAnimated(CGPoint offset, bool animated) {
  if (!animated) return setContentOffset(offset);
  stopMovement();
  if (!UIView::areAnimationsEnabled()) scrollTo(offset);
  animationStart_ = bounds().origin;
  animationEnd_ = offset;
  startMovement(Movement::Animation);
}

// Calls `change`, which may change the limits of the offset. If the offset, or the target of a movement, was inside the
// old limits, it is adjusted to the new ones.
void UIScrollView::changeAndKeepOffsetInLimits(FunctionRef<void()> change) {
  auto oldLimits = limits();
  change();
  auto newLimits = limits();
  auto clampIfWasInside = [&](CGPoint offset) {
    return oldLimits.clamp(offset) == offset ? newLimits.clamp(offset) : offset;
  };
  if (movement_ == Movement::Animation)
    animationEnd_ = clampIfWasInside(animationEnd_);
  else if (movement_ == Movement::Glide && gliding_.limits == unlimited)
    gliding_.target = clampIfWasInside(gliding_.target);
  else if (movement_ == Movement::Glide)
    gliding_.limits = newLimits;  // the content can glide on into added rows, or must return from removed ones
  else if (!dragging_)
    scrollTo(clampIfWasInside(bounds().origin));
}
CGSize UIScrollView::contentSize() const { return contentSize_; }
void UIScrollView::setContentSize(CGSize size) {
  changeAndKeepOffsetInLimits([&] { write<0>(contentSize_, size, "contentSize"); });
}
UIEdgeInsets UIScrollView::contentInset() const { return contentInset_; }
void UIScrollView::setContentInset(UIEdgeInsets inset) {
  changeAndKeepOffsetInLimits([&] { write<0>(contentInset_, inset, "contentInset"); });
}
void UIScrollView::setFrame(CGRect frame) {
  changeAndKeepOffsetInLimits([&] { UIView::setFrame(frame); });
}
void UIScrollView::setBounds(CGRect bounds) {
  changeAndKeepOffsetInLimits([&] { UIView::setBounds({this->bounds().origin, bounds.size}); });
  setContentOffset(bounds.origin);
}

void UIScrollView::scrollRectToVisibleAnimated(CGRect rect, bool animated) {
  auto nearestOffsetFrom = [&](CGPoint offset) {
    auto visible = UIEdgeInsetsInsetRect({offset, bounds().size}, contentInset_);
    for (int i : {0, 1}) {
      CGFloat hiddenBefore = visible.origin.*axes[i] - rect.origin.*axes[i];
      CGFloat hiddenAfter =
          rect.origin.*axes[i] + rect.size.*lengths[i] - visible.origin.*axes[i] - visible.size.*lengths[i];
      if (hiddenBefore > 0)
        offset.*axes[i] -= hiddenBefore;
      else if (hiddenAfter > 0)
        offset.*axes[i] += std::min(hiddenAfter, -hiddenBefore);
    }
    return limits().clamp(offset);
  };
  auto current = bounds().origin, offset = nearestOffsetFrom(current);
  bool isAnimating = movement_ == Movement::Animation;
  if (isAnimating && nearestOffsetFrom(animationEnd_) == animationEnd_ && (animated || offset == current))
    return;  // `rect` is visible already, or will be after the current animation
  if (isAnimating || offset != current) setContentOffsetAnimated(offset, animated);
}

// ---- dragging

bool UIScrollView::scrollEnabled() const { return scrollEnabled_; }
void UIScrollView::setScrollEnabled(bool enabled) {
  write<0>(scrollEnabled_, enabled, "scrollEnabled");
  pan_->setEnabled(enabled);
}

bool UIScrollView::gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) {
  if (recognizer != pan_) return true;
  auto translation = pan_->translationInView(this);
  if (!canScroll(std::abs(translation.y) > std::abs(translation.x))) return false;
  return canCancelContentTouches_ || !as<ScrollGestureRecognizer>(pan_)->leavesFingerToContent();
}

void UIScrollView::setTouched(bool down) {
  KeepAlive alive(this);
  if (down) {
    endWheelDrag();
    tracking_ = true;
    if (movement_ != Movement::Glide) return;
    stopMovement();
    hasCaughtGlide_ = true;
  } else {
    if (std::exchange(hasCaughtGlide_, false) && !dragging_ && movement_ == Movement::None) simulateShortDrag();
    tracking_ = false;
  }
}
// Called when a finger that has stopped a glide is lifted without dragging. This counts as a short drag, so that the
// delegate can still choose where the content comes to rest.
void UIScrollView::simulateShortDrag() {
  beginDragging();
  endDragging({});
}
void UIScrollView::drag(const Ref<UIPanGestureRecognizer>& pan) {
  auto velocity = pan->velocityInView(this);
  switch (pan->state()) {
    case UIGestureRecognizerStateBegan:
      subtractDragThreshold();
      beginDragging();
      return scrollWithFinger();
    case UIGestureRecognizerStateChanged: return scrollWithFinger();
    case UIGestureRecognizerStateEnded: return endDragging({-velocity.x, -velocity.y});
    default: return endDragging({});
  }
}
void UIScrollView::beginDragging() {
  stopMovement();
  dragging_ = true;
  changeScrollingCount(1);
  hasCaughtGlide_ = false;
  fingerOffset_ = limits().removeResistance(bounds().origin, bounds().size);
  setIndicatorsVisible(true);
  if (auto scrollDelegate = delegate()) scrollDelegate->scrollViewWillBeginDragging(this);
}
// Subtracts the distance that a finger has to move before a drag is recognized. Otherwise the content would jump by
// that distance.
void UIScrollView::subtractDragThreshold() {
  auto translation = pan_->translationInView(this);
  CGFloat countedShare = std::max(
      0.0, 1 - Touches::dragThreshold / std::max(std::hypot(translation.x, translation.y), Touches::dragThreshold));
  pan_->setTranslationInView({translation.x * countedShare, translation.y * countedShare}, this);
}
void UIScrollView::scrollWithFinger() {
  auto translation = pan_->translationInView(this);
  pan_->setTranslationInView({}, this);
  if (canScroll(false)) fingerOffset_.x -= translation.x;
  if (canScroll(true)) fingerOffset_.y -= translation.y;
  scrollTo(bounces_ ? limits().addResistance(fingerOffset_, bounds().size) : limits().clamp(fingerOffset_));
}

constexpr double shortestGlideTimeConstant = 0.1;
constexpr CGFloat slowSpeed = 100;

double UIScrollView::glideTimeConstant() const {
  constexpr CGFloat maximumRate = 0.9995;  // with a rate of 1, the content would never come to rest
  auto rate = std::min(decelerationRate_, maximumRate);
  return pagingEnabled_ ? shortestGlideTimeConstant : rate / (1 - rate) / 1000;
}
// Returns the time constant of a glide to a target that the delegate has chosen. The glide starts with the speed of the
// finger. If the finger was almost still, the glide is as short as possible.
double UIScrollView::glideTimeConstantTo(CGPoint target, CGPoint velocity) const {
  auto offset = bounds().origin;
  double speed = std::hypot(velocity.x, velocity.y), distance = std::hypot(target.x - offset.x, target.y - offset.y);
  return speed < slowSpeed ? shortestGlideTimeConstant
                           : std::clamp(distance / speed, shortestGlideTimeConstant,
                                        std::max(shortestGlideTimeConstant, glideTimeConstant()));
}
static CGFloat nextPage(CGFloat position, CGFloat speed, CGFloat length) {
  if (length <= 0) return position;
  position /= length;
  return length * (std::abs(speed) < slowSpeed ? std::round(position)
                   : speed > 0                 ? std::ceil(position)
                                               : std::floor(position));
}
CGPoint UIScrollView::glideTargetFor(CGPoint velocity) const {
  auto offset = bounds().origin;
  for (int i : {0, 1}) {
    if (!canScroll(i)) continue;
    auto &position = offset.*axes[i], speed = velocity.*axes[i];
    if (pagingEnabled_)
      position = nextPage(position, speed, bounds().size.*lengths[i]);
    else if (speed)
      position = std::round(position + speed * glideTimeConstant());  // whole points keep the edges of rows sharp
  }
  return offset;
}

void UIScrollView::endDragging(CGPoint velocity) {
  if (!dragging_) return;
  KeepAlive alive(this);
  gliding_ = {glideTargetFor(velocity), velocity, limits(), glideTimeConstant()};
  const CGPoint speed{velocity.x / 1000, velocity.y / 1000};
  auto proposed = limits().clamp(gliding_.target), target = limits().clamp(restingOffset(proposed, speed));
  auto scrollDelegate = delegate();
  if (scrollDelegate) scrollDelegate->scrollViewWillEndDraggingWithVelocityTargetContentOffset(this, speed, target);
  tracking_ = dragging_ = false;
  if (target != proposed) {
    gliding_.limits = unlimited;
    gliding_.timeConstant = glideTimeConstantTo(target, velocity);
  }
  if (target != proposed || !bounces_ || pagingEnabled_)
    gliding_.target = target;  // the content stops exactly there instead of bouncing at an edge

  auto mustGlide = [&] {
    bool moves = gliding_.target != bounds().origin || proposed != bounds().origin;
    return moves && movement_ == Movement::None;
  };
  if (scrollDelegate) scrollDelegate->scrollViewDidEndDraggingWillDecelerate(this, mustGlide());
  if (mustGlide()) {
    if (scrollDelegate) scrollDelegate->scrollViewWillBeginDecelerating(this);
    startMovement(Movement::Glide);
  }
  changeScrollingCount(-1);
  if (movement_ == Movement::None) setIndicatorsVisible(false);
}

bool UIScrollView::isTooFastToTouch() const {
  constexpr CGFloat fast = 100;
  return isDecelerating() && std::hypot(gliding_.velocity.x, gliding_.velocity.y) > fast;
}

Ref<UIGestureRecognizer> UIScrollView::scrollingRecognizer() const {
  return scrollEnabled_ && (canScroll(false) || canScroll(true)) ? pan_ : Ref<UIPanGestureRecognizer>();
}
// With paging, each push of the wheel turns one page. Otherwise the content follows the wheel.
bool UIScrollView::scrollByWheel(CGPoint onScreen) {
  auto origin = convertPointFromView({}, nullptr), end = convertPointFromView(onScreen, nullptr);
  CGPoint delta{end.x - origin.x, end.y - origin.y};  // the view may be rotated
  bool vertically = std::abs(delta.y) >= std::abs(delta.x);
  auto [least, most] = limits();
  if (!scrollEnabled_ || (vertically ? most.y <= least.y : most.x <= least.x)) return false;
  if ((tracking_ && !wheelTimer_) || movement_ == Movement::Animation)
    return true;  // the content is controlled by a finger or an animation
  if (pagingEnabled_ && Touches::isWheelContinuing()) return true;
  auto target = bounds().origin;
  auto &position = vertically ? target.y : target.x, distance = vertically ? delta.y : delta.x;
  position -=
      pagingEnabled_ ? std::copysign(vertically ? bounds().size.height : bounds().size.width, distance) : distance;
  target = limits().clamp(target);
  pagingEnabled_ ? setContentOffsetAnimated(target, true) : scrollByWheelTo(target);
  return true;
}
// Scrolls as if a finger dragged the content, so the delegate receives the same calls. The drag ends once the wheel has
// been still for a moment.
void UIScrollView::scrollByWheelTo(CGPoint offset) {
  constexpr double restTime = 0.15;
  KeepAlive alive(this);
  if (wheelTimer_) {
    wheelTimer_->invalidate();
  } else {
    tracking_ = true;
    beginDragging();
  }
  wheelTimer_ =
      NSTimer::timerWithTimeIntervalTargetSelectorUserInfoRepeats(restTime, this, "endWheelDrag", nullptr, false);
  NSRunLoop::mainRunLoop()->addTimerForMode(wheelTimer_, NSRunLoopCommonModes);
  scrollTo(offset);
}
void UIScrollView::endWheelDrag() {
  auto timer = std::exchange(wheelTimer_, nullptr);
  if (!timer) return;
  timer->invalidate();
  endDragging({});
}

// ---- gliding and animations

void UIScrollView::startMovement(Movement movement) {
  movement_ = movement;
  movementTime_ = CACurrentMediaTime();
  if (movement == Movement::Glide) changeScrollingCount(1);
  displayLink_ = CADisplayLink::displayLinkWithTargetSelector(this, "advanceMovement");
  displayLink_->addToRunLoopForMode(NSRunLoop::mainRunLoop(), NSRunLoopCommonModes);
  setIndicatorsVisible(true);
  if (movement == Movement::Glide && !window()) finishMovement();
}
// Jumps to the end of a movement, because a scroll view without a window can't be seen.
void UIScrollView::finishMovement() {
  KeepAlive alive(this);
  scrollTo(movement_ == Movement::Glide ? gliding_.limits.clamp(gliding_.target) : animationEnd_);
  stopMovement();
}
void UIScrollView::stopMovement() {
  auto ended = std::exchange(movement_, Movement::None);
  if (ended == Movement::None) return;
  displayLink_->invalidate();
  displayLink_ = nullptr;
  if (ended == Movement::Glide) changeScrollingCount(-1);
  if (!dragging_) setIndicatorsVisible(false);
  auto scrollDelegate = delegate();
  if (!scrollDelegate) return;
  ended == Movement::Glide ? scrollDelegate->scrollViewDidEndDecelerating(this)
                           : scrollDelegate->scrollViewDidEndScrollingAnimation(this);
}
void UIScrollView::advanceMovement() {
  KeepAlive alive(this);
  double now = CACurrentMediaTime();
  bool continues = false;
  if (movement_ == Movement::Glide) {
    auto offset = bounds().origin;
    continues = gliding_.advance(offset, now - std::exchange(movementTime_, now));
    scrollTo(offset);
  } else {
    continues = advanceAnimation(now);
  }
  if (!continues) stopMovement();
}
bool UIScrollView::advanceAnimation(double now) {
  constexpr double duration = 0.3;
  double part = animationStart_ == animationEnd_ ? 1 : std::min(1.0, (now - movementTime_) / duration);
  double eased = part * part * (3 - 2 * part);
  scrollTo({animationStart_.x + (animationEnd_.x - animationStart_.x) * eased,
            animationStart_.y + (animationEnd_.y - animationStart_.y) * eased});
  return part < 1;
}

// ---- scroll indicators

// The default color is visible on any background.
static Ref<UIColor> indicatorColor(UIScrollViewIndicatorStyle style) {
  bool isStandard = style == UIScrollViewIndicatorStyleDefault;
  return UIColor::colorWithWhiteAlpha(isStandard ? 0.5 : style == UIScrollViewIndicatorStyleWhite,
                                      isStandard ? 0.6 : 0.35);
}
void UIScrollView::flashScrollIndicators() {
  setIndicatorsVisible(true);
  if (movement_ == Movement::None && !dragging_) setIndicatorsVisible(false);
}
void UIScrollView::setIndicatorsVisible(bool shown) {
  layOutIndicators();
  for (auto& bar : indicators_)
    if (bar) bar->setOpacity(shown ? 1 : 0);
}
void UIScrollView::layOutIndicators() {
  constexpr CGFloat thickness = 3, gap = 2, minimumLength = 20;
  auto visible = UIEdgeInsetsInsetRect(bounds(), scrollIndicatorInsets_);
  CATransaction::begin();
  CATransaction::setDisableActions(true);
  for (int i : {0, 1}) {
    bool isEnabled = i ? showsVerticalScrollIndicator_ : showsHorizontalScrollIndicator_;
    CGFloat trackLength = visible.size.*lengths[i] - 2 * gap, visibleLength = bounds().size.*lengths[i];
    CGFloat content = std::max(contentSize().*lengths[i], 1.0);
    auto& bar = indicators_[i];
    if (bar) bar->setHidden(!isEnabled || content <= visibleLength);
    if (!isEnabled || content <= visibleLength || trackLength <= minimumLength) continue;
    if (!bar) {
      layer()->addSublayer(bar = make<CALayer>());
      bar->setZPosition(1e6);  // in front of the content
      bar->setCornerRadius(thickness / 2);
      bar->setOpacity(0);
    }
    bar->setBackgroundColor(indicatorColor(indicatorStyle_)->CGColor());
    CGFloat length = std::max(minimumLength, trackLength * visibleLength / content);
    CGFloat part = std::clamp(bounds().origin.*axes[i] / (content - visibleLength), 0.0, 1.0);
    CGRect frame{visible.origin, {thickness, thickness}};
    frame.origin.*axes[i] += gap + part * (trackLength - length);
    frame.size.*lengths[i] = length;
    frame.origin.*axes[1 - i] += visible.size.*lengths[1 - i] - gap - thickness;
    bar->setFrame(frame);
  }
  CATransaction::commit();
}
