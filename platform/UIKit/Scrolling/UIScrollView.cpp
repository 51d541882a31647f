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
// A finger holds the content as soon as it comes down.
class ScrollGestureRecognizer : public DragGestureRecognizer {
  OBJECT(ScrollGestureRecognizer, DragGestureRecognizer)
  bool leavesFingerToContent() const {
    auto touches = touchesDown();
    return !touches.empty() && touches[0]->view() != view() && touches[0]->isDeliveredToView();
  }

 protected:
  void touchesBegan() override {
    if (auto view = as<UIScrollView>(this->view())) {
      if (view->isTooFastToTouch()) Touches::cancelInView(touchesDown().back());
      view->setTouched(true);
    }
    DragGestureRecognizer::touchesBegan();
  }
  // While one of several fingers moves, none of them taps anything: not even when they spread or close, which scrolls
  // nothing, and not the thumb that holds the device.
  void touchesMoved() override {
    DragGestureRecognizer::touchesMoved();
    if (!isOneOfSeveralMoving()) return;
    for (auto& finger : fingersOnView())
      if (mayTake(*finger)) Touches::cancelInView(finger);
  }
  void reset() override {
    if (auto view = as<UIScrollView>(this->view())) view->setTouched(false);
    DragGestureRecognizer::reset();
  }

 private:
  bool mayTake(const UITouch& touch) {
    auto scrolling = as<UIScrollView>(view());
    if (!scrolling || (touch.isDeliveredToView() && !scrolling->canCancelContentTouches())) return false;
    auto inner = touch.view();
    while (inner && inner != scrolling && inner->gestureRecognizerShouldBegin(this)) inner = inner->superview();
    return inner == scrolling;
  }
};
IMPLEMENT(ScrollGestureRecognizer)

// The run loop is in its tracking mode while anything scrolls.
int scrolling = 0;
void changeScrolling(int by) {
  auto loop = NSRunLoop::mainRunLoop();
  if (!scrolling) loop->addCommonMode(UITrackingRunLoopMode);
  scrolling += by;
  loop->setCurrentMode(scrolling ? UITrackingRunLoopMode : NSDefaultRunLoopMode);
}

constexpr CGFloat CGPoint::*axes[] = {&CGPoint::x, &CGPoint::y};
constexpr CGFloat CGSize::*lengths[] = {&CGSize::width, &CGSize::height};
constexpr ScrollLimits anywhere{{-HUGE_VAL, -HUGE_VAL}, {HUGE_VAL, HUGE_VAL}};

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
  if (dragging_) changeScrolling(-1);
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

// Whatever moves the content reads the bounds instead: a subclass may answer another offset.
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
          hasCaughtGlide_ = false;  // it is where code wants it
        }
        layOutIndicators();
        setNeedsLayout();
        if (auto told = delegate()) told->scrollViewDidScroll(this);
      },
      offset);
}
void UIScrollView::scrollTo(CGPoint offset) {
  bool outer = std::exchange(scrollsInternally_, true);
  setContentOffset(offset);
  scrollsInternally_ = outer;
}
void UIScrollView::setContentOffsetAnimated(CGPoint offset, bool animated) {
  if (!animated) return setContentOffset(offset);
  stopMovement();
  if (!UIView::areAnimationsEnabled()) scrollTo(offset);
  animationStart_ = bounds().origin;
  animationEnd_ = offset;
  startMovement(Movement::Animation);
}

// What lies inside of the limits stays inside when they change: the offset, or the place that it is moving to.
void UIScrollView::keepOffsetInLimits(Passing<void()> change) {
  auto before = limits();
  change();
  auto now = limits();
  auto inside = [&](CGPoint place) { return before.clamp(place) == place ? now.clamp(place) : place; };
  if (movement_ == Movement::Animation)
    animationEnd_ = inside(animationEnd_);
  else if (movement_ == Movement::Glide && gliding_.limits == anywhere)
    gliding_.target = inside(gliding_.target);
  else if (movement_ == Movement::Glide)
    gliding_.limits = now;  // on into rows that have just come, or back from where some have gone
  else if (!dragging_)
    scrollTo(inside(bounds().origin));
}
CGSize UIScrollView::contentSize() const { return contentSize_; }
void UIScrollView::setContentSize(CGSize size) {
  keepOffsetInLimits([&] { write<0>(contentSize_, size, "contentSize"); });
}
UIEdgeInsets UIScrollView::contentInset() const { return contentInset_; }
void UIScrollView::setContentInset(UIEdgeInsets inset) {
  keepOffsetInLimits([&] { write<0>(contentInset_, inset, "contentInset"); });
}
void UIScrollView::setFrame(CGRect frame) {
  keepOffsetInLimits([&] { UIView::setFrame(frame); });
}
void UIScrollView::setBounds(CGRect bounds) {
  keepOffsetInLimits([&] { UIView::setBounds({this->bounds().origin, bounds.size}); });
  setContentOffset(bounds.origin);
}

void UIScrollView::scrollRectToVisibleAnimated(CGRect rect, bool animated) {
  auto nearest = [&](CGPoint offset) {
    auto visible = UIEdgeInsetsInsetRect({offset, bounds().size}, contentInset_);
    for (int i : {0, 1}) {
      CGFloat before = visible.origin.*axes[i] - rect.origin.*axes[i];
      CGFloat after = rect.origin.*axes[i] + rect.size.*lengths[i] - visible.origin.*axes[i] - visible.size.*lengths[i];
      if (before > 0)
        offset.*axes[i] -= before;
      else if (after > 0)
        offset.*axes[i] += std::min(after, -before);
    }
    return limits().clamp(offset);
  };
  auto now = bounds().origin, offset = nearest(now);
  bool moves = movement_ == Movement::Animation;
  if (moves && nearest(animationEnd_) == animationEnd_ && (animated || offset == now))
    return;  // it comes into sight, or stays there
  if (moves || offset != now) setContentOffsetAnimated(offset, animated);
}

// ---- dragging

bool UIScrollView::scrollEnabled() const { return scrollEnabled_; }
void UIScrollView::setScrollEnabled(bool enabled) {
  write<0>(scrollEnabled_, enabled, "scrollEnabled");
  pan_->setEnabled(enabled);
}

bool UIScrollView::gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) {
  if (recognizer != pan_) return true;
  auto way = pan_->translationInView(this);
  if (!canScroll(std::abs(way.y) > std::abs(way.x))) return false;
  return canCancelContentTouches_ || !as<ScrollGestureRecognizer>(pan_)->leavesFingerToContent();
}

void UIScrollView::setTouched(bool down) {
  KeepAlive alive(this);
  if (down) {
    endTurning();
    tracking_ = true;
    if (movement_ != Movement::Glide) return;
    stopMovement();
    hasCaughtGlide_ = true;
  } else {
    if (std::exchange(hasCaughtGlide_, false) && !dragging_ && movement_ == Movement::None) releaseCaughtContent();
    tracking_ = false;
  }
}
// A finger that has caught the content and lets go of it ends a drag: whoever says where these end is asked.
void UIScrollView::releaseCaughtContent() {
  beginDragging();
  endDragging({});
}
void UIScrollView::drag(const Ref<UIPanGestureRecognizer>& pan) {
  auto velocity = pan->velocityInView(this);
  switch (pan->state()) {
    case UIGestureRecognizerStateBegan:
      subtractTouchSlack();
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
  changeScrolling(1);
  hasCaughtGlide_ = false;
  fingerOffset_ = limits().removeResistance(bounds().origin, bounds().size);
  setIndicatorsVisible(true);
  if (auto told = delegate()) told->scrollViewWillBeginDragging(this);
}
// The way that told a drag from a touch moves nothing.
void UIScrollView::subtractTouchSlack() {
  auto way = pan_->translationInView(this);
  CGFloat counts = std::max(0.0, 1 - Touches::slack / std::max(std::hypot(way.x, way.y), Touches::slack));
  pan_->setTranslationInView({way.x * counts, way.y * counts}, this);
}
void UIScrollView::scrollWithFinger() {
  auto way = pan_->translationInView(this);
  pan_->setTranslationInView({}, this);
  if (canScroll(false)) fingerOffset_.x -= way.x;
  if (canScroll(true)) fingerOffset_.y -= way.y;
  scrollTo(bounces_ ? limits().addResistance(fingerOffset_, bounds().size) : limits().clamp(fingerOffset_));
}

constexpr double shortestGlide = 0.1;
constexpr CGFloat slow = 100;

double UIScrollView::glideDuration() const {
  constexpr CGFloat slowest = 0.9995;  // what loses no speed would never come to rest
  auto rate = std::min(decelerationRate_, slowest);
  return pagingEnabled_ ? shortestGlide : rate / (1 - rate) / 1000;
}
// To a place of the delegate's it begins with the finger's speed, and without delay where the finger has rested.
double UIScrollView::glideDurationTo(CGPoint target, CGPoint velocity) const {
  auto at = bounds().origin;
  double speed = std::hypot(velocity.x, velocity.y), way = std::hypot(target.x - at.x, target.y - at.y);
  return speed < slow ? shortestGlide
                      : std::clamp(way / speed, shortestGlide, std::max(shortestGlide, glideDuration()));
}
static CGFloat nextPage(CGFloat at, CGFloat speed, CGFloat length) {
  if (length <= 0) return at;
  at /= length;
  return length * (std::abs(speed) < slow ? std::round(at) : speed > 0 ? std::ceil(at) : std::floor(at));
}
CGPoint UIScrollView::proposedOffset(CGPoint velocity) const {
  auto place = bounds().origin;
  for (int i : {0, 1}) {
    if (!canScroll(i)) continue;
    auto &at = place.*axes[i], speed = velocity.*axes[i];
    if (pagingEnabled_)
      at = nextPage(at, speed, bounds().size.*lengths[i]);
    else if (speed)
      at = std::round(at + speed * glideDuration());  // rows meet on whole pixels
  }
  return place;
}

void UIScrollView::endDragging(CGPoint velocity) {
  if (!dragging_) return;
  KeepAlive alive(this);
  gliding_ = {proposedOffset(velocity), velocity, limits(), glideDuration()};
  const CGPoint speed{velocity.x / 1000, velocity.y / 1000};
  auto proposed = limits().clamp(gliding_.target), target = limits().clamp(restingOffset(proposed, speed));
  auto told = delegate();
  if (told) told->scrollViewWillEndDraggingWithVelocityTargetContentOffset(this, speed, target);
  tracking_ = dragging_ = false;
  if (target != proposed) {
    gliding_.limits = anywhere;
    gliding_.timeConstant = glideDurationTo(target, velocity);
  }
  if (target != proposed || !bounces_ || pagingEnabled_) gliding_.target = target;  // not beyond the edge and back

  auto glides = [&] {
    bool moves = gliding_.target != bounds().origin || proposed != bounds().origin;
    return moves && movement_ == Movement::None;
  };
  if (told) told->scrollViewDidEndDraggingWillDecelerate(this, glides());
  if (glides()) {
    if (told) told->scrollViewWillBeginDecelerating(this);
    startMovement(Movement::Glide);
  }
  changeScrolling(-1);
  if (movement_ == Movement::None) setIndicatorsVisible(false);
}

bool UIScrollView::isTooFastToTouch() const {
  constexpr CGFloat fast = 100;
  return isDecelerating() && std::hypot(gliding_.velocity.x, gliding_.velocity.y) > fast;
}

Ref<UIGestureRecognizer> UIScrollView::scrollingRecognizer() const {
  return scrollEnabled_ && (canScroll(false) || canScroll(true)) ? pan_ : Ref<UIPanGestureRecognizer>();
}
// Pages are turned one at a push; everything else follows the wheel itself.
bool UIScrollView::scrollByWheel(CGPoint onScreen) {
  auto zero = convertPointFromView({}, nullptr), end = convertPointFromView(onScreen, nullptr);
  CGPoint way{end.x - zero.x, end.y - zero.y};  // the view may be turned
  bool vertically = std::abs(way.y) >= std::abs(way.x);
  auto [least, most] = limits();
  if (!scrollEnabled_ || (vertically ? most.y <= least.y : most.x <= least.x)) return false;
  if ((tracking_ && !wheelTimer_) || movement_ == Movement::Animation)
    return true;  // a finger holds it, or code moves it
  if (pagingEnabled_ && Touches::isWheelContinuing()) return true;
  auto to = bounds().origin;
  auto &at = vertically ? to.y : to.x, by = vertically ? way.y : way.x;
  at -= pagingEnabled_ ? std::copysign(vertically ? bounds().size.height : bounds().size.width, by) : by;
  to = limits().clamp(to);
  pagingEnabled_ ? setContentOffsetAnimated(to, true) : scrollByWheelTo(to);
  return true;
}
// A drag, as far as the delegate knows, that ends once the wheel rests.
void UIScrollView::scrollByWheelTo(CGPoint offset) {
  constexpr double rest = 0.15;
  KeepAlive alive(this);
  if (wheelTimer_) {
    wheelTimer_->invalidate();
  } else {
    tracking_ = true;
    beginDragging();
  }
  wheelTimer_ = NSTimer::timerWithTimeIntervalTargetSelectorUserInfoRepeats(rest, this, "endTurning", nullptr, false);
  NSRunLoop::mainRunLoop()->addTimerForMode(wheelTimer_, NSRunLoopCommonModes);
  scrollTo(offset);
}
void UIScrollView::endTurning() {
  auto timer = std::exchange(wheelTimer_, nullptr);
  if (!timer) return;
  timer->invalidate();
  endDragging({});
}

// ---- moving by itself

void UIScrollView::startMovement(Movement movement) {
  movement_ = movement;
  movementTime_ = CACurrentMediaTime();
  if (movement == Movement::Glide) changeScrolling(1);
  displayLink_ = CADisplayLink::displayLinkWithTargetSelector(this, "step");
  displayLink_->addToRunLoopForMode(NSRunLoop::mainRunLoop(), NSRunLoopCommonModes);
  setIndicatorsVisible(true);
  if (movement == Movement::Glide && !window()) finishMovement();
}
// At once, where nobody sees the way.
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
  if (ended == Movement::Glide) changeScrolling(-1);
  if (!dragging_) setIndicatorsVisible(false);
  auto told = delegate();
  if (!told) return;
  ended == Movement::Glide ? told->scrollViewDidEndDecelerating(this) : told->scrollViewDidEndScrollingAnimation(this);
}
void UIScrollView::step() {
  KeepAlive alive(this);
  double now = CACurrentMediaTime();
  bool goesOn = false;
  if (movement_ == Movement::Glide) {
    auto offset = bounds().origin;
    goesOn = gliding_.step(offset, now - std::exchange(movementTime_, now));
    scrollTo(offset);
  } else {
    goesOn = advanceAnimation(now);
  }
  if (!goesOn) stopMovement();
}
bool UIScrollView::advanceAnimation(double now) {
  constexpr double duration = 0.3;
  double part = animationStart_ == animationEnd_ ? 1 : std::min(1.0, (now - movementTime_) / duration);
  double eased = part * part * (3 - 2 * part);
  scrollTo({animationStart_.x + (animationEnd_.x - animationStart_.x) * eased,
            animationStart_.y + (animationEnd_.y - animationStart_.y) * eased});
  return part < 1;
}

// ---- indicators

// The standard one can be seen on any background.
static Ref<UIColor> colorOf(UIScrollViewIndicatorStyle style) {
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
  constexpr CGFloat thickness = 3, gap = 2, shortest = 20;
  auto visible = UIEdgeInsetsInsetRect(bounds(), scrollIndicatorInsets_);
  CATransaction::begin();
  CATransaction::setDisableActions(true);
  for (int i : {0, 1}) {
    bool wanted = i ? showsVerticalScrollIndicator_ : showsHorizontalScrollIndicator_;
    CGFloat room = visible.size.*lengths[i] - 2 * gap, shows = bounds().size.*lengths[i];
    CGFloat content = std::max(contentSize().*lengths[i], 1.0);
    auto& bar = indicators_[i];
    if (bar) bar->setHidden(!wanted || content <= shows);
    if (!wanted || content <= shows || room <= shortest) continue;
    if (!bar) {
      layer()->addSublayer(bar = make<CALayer>());
      bar->setZPosition(1e6);  // in front of the content
      bar->setCornerRadius(thickness / 2);
      bar->setOpacity(0);
    }
    bar->setBackgroundColor(colorOf(indicatorStyle_)->CGColor());
    CGFloat length = std::max(shortest, room * shows / content);
    CGFloat part = std::clamp(bounds().origin.*axes[i] / (content - shows), 0.0, 1.0);
    CGRect frame{visible.origin, {thickness, thickness}};
    frame.origin.*axes[i] += gap + part * (room - length);
    frame.size.*lengths[i] = length;
    frame.origin.*axes[1 - i] += visible.size.*lengths[1 - i] - gap - thickness;
    bar->setFrame(frame);
  }
  CATransaction::commit();
}
