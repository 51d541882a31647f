#include "platform/UIKit/UIScrollView.h"

#include <algorithm>
#include <cmath>

#include "platform/Graphics/UIColor.h"
#include "platform/Runtime/Exchangeable.h"
#include "platform/UIKit/CAAnimation.h"
#include "platform/UIKit/CADisplayLink.h"
#include "platform/UIKit/CATransaction.h"
#include "platform/UIKit/Touches.h"

IMPLEMENT(UIScrollView)

namespace {
// A finger holds the content as soon as it comes down.
class ScrollGestureRecognizer : public UIPanGestureRecognizer {
  OBJECT(ScrollGestureRecognizer, UIPanGestureRecognizer)
  // True for a finger that has rested on the content before it moved.
  bool holdsContent() const {
    auto touches = touchesDown();
    return now() - began_ > 0.15 && !touches.empty() && touches[0]->view() != view();
  }

 protected:
  void touchesBegan() override {
    if (numberOfTouches() == 1) began_ = now();
    if (auto view = as<UIScrollView>(this->view())) {
      if (view->isDecelerating()) Touches::takeFromView(touchesDown().back());  // it only ends the movement
      view->touch(true);
    }
    UIPanGestureRecognizer::touchesBegan();
  }
  void reset() override {
    if (auto view = as<UIScrollView>(this->view())) view->touch(false);
    UIPanGestureRecognizer::reset();
  }

 private:
  double began_ = 0;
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

CGPoint clamp(CGPoint p, CGPoint least, CGPoint most) {
  return {std::clamp(p.x, least.x, most.x), std::clamp(p.y, least.y, most.y)};
}
// Beyond an edge the content follows ever less, up to the length of the view.
constexpr CGFloat resistance = 0.55;
CGFloat resisted(CGFloat way, CGFloat length) { return length - length / (way * resistance / length + 1); }
CGFloat unresisted(CGFloat way, CGFloat length) {
  way = std::min(way, 0.99 * length);
  return way * length / (length - way) / resistance;
}
}  // namespace

UIScrollView::UIScrollView() {
  scrollEnabled_ = bounces_ = canCancelContentTouches_ = scrollsToTop_ = true;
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
  if (!window()) stop();
}
Ref<UIPanGestureRecognizer> UIScrollView::panGestureRecognizer() const { return pan_; }

// ---- content and offset

UIScrollView::Limits UIScrollView::limits() const {
  CGPoint least{-contentInset_.left, -contentInset_.top};
  auto size = bounds().size, content = contentSize();
  return {least,
          {std::max(least.x, content.width + contentInset_.right - size.width),
           std::max(least.y, content.height + contentInset_.bottom - size.height)}};
}
bool UIScrollView::scrolls(bool vertically) const {
  auto [least, most] = limits();
  return vertically ? most.y > least.y || (bounces_ && alwaysBounceVertical_)
                    : most.x > least.x || (bounces_ && alwaysBounceHorizontal_);
}

CGPoint UIScrollView::contentOffset() const { return bounds().origin; }
void UIScrollView::setContentOffset(CGPoint offset) {
  exchangeable<&UIScrollView::setContentOffset>(
      *this,
      [&](CGPoint offset) {
        if (!moves_) stop();
        if (offset == bounds().origin) return;
        change("contentOffset", [&] { UIView::setBounds({offset, bounds().size}); });
        if (!moves_) held_ = offset;
        placeIndicators();
        setNeedsLayout();
        if (auto told = delegate()) told->scrollViewDidScroll(this);
      },
      offset);
}
void UIScrollView::moveTo(CGPoint offset) {
  bool outer = std::exchange(moves_, true);
  setContentOffset(offset);
  moves_ = outer;
}
void UIScrollView::setContentOffsetAnimated(CGPoint offset, bool animated) {
  if (!animated) return setContentOffset(offset);
  stop();
  if (!UIView::areAnimationsEnabled()) moveTo(offset);
  begin(Movement::Animation, offset);
}

// An offset inside of the limits stays inside when they change.
void UIScrollView::keepInside(Passing<void()> change) {
  auto inside = [&] {
    auto [least, most] = limits();
    return clamp(contentOffset(), least, most);
  };
  bool was = inside() == contentOffset();
  change();
  if (was && !dragging_ && movement_ == Movement::None) moveTo(inside());
}
CGSize UIScrollView::contentSize() const { return contentSize_; }
void UIScrollView::setContentSize(CGSize size) {
  keepInside([&] { write<0>(contentSize_, size, "contentSize"); });
}
UIEdgeInsets UIScrollView::contentInset() const { return contentInset_; }
void UIScrollView::setContentInset(UIEdgeInsets inset) {
  keepInside([&] { write<0>(contentInset_, inset, "contentInset"); });
}
void UIScrollView::setFrame(CGRect frame) {
  keepInside([&] { UIView::setFrame(frame); });
}
void UIScrollView::setBounds(CGRect bounds) {
  keepInside([&] { UIView::setBounds({contentOffset(), bounds.size}); });
  setContentOffset(bounds.origin);
}

void UIScrollView::scrollRectToVisibleAnimated(CGRect rect, bool animated) {
  auto visible = UIEdgeInsetsInsetRect(bounds(), contentInset_);
  auto offset = contentOffset();
  for (int i : {0, 1}) {
    CGFloat before = visible.origin.*axes[i] - rect.origin.*axes[i];
    CGFloat after = rect.origin.*axes[i] + rect.size.*lengths[i] - visible.origin.*axes[i] - visible.size.*lengths[i];
    if (before > 0)
      offset.*axes[i] -= before;
    else if (after > 0)
      offset.*axes[i] += std::min(after, -before);
  }
  auto [least, most] = limits();
  offset = clamp(offset, least, most);
  if (offset != contentOffset()) setContentOffsetAnimated(offset, animated);
}

// ---- dragging

bool UIScrollView::gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) {
  if (recognizer != pan_) return true;
  auto way = pan_->translationInView(this);
  if (!scrollEnabled_ || !scrolls(std::abs(way.y) > std::abs(way.x))) return false;
  return canCancelContentTouches_ || !as<ScrollGestureRecognizer>(pan_)->holdsContent();
}

void UIScrollView::touch(bool down) {
  tracking_ = down;
  if (down && movement_ == Movement::Glide) stop();
}
void UIScrollView::drag(const Ref<UIPanGestureRecognizer>& pan) {
  if (pan->state() == UIGestureRecognizerStateBegan) {
    beginDrag();
  } else if (pan->state() != UIGestureRecognizerStateChanged) {
    auto velocity = pan->velocityInView(this);
    return endDrag(pan->state() == UIGestureRecognizerStateEnded ? CGPointMake(-velocity.x, -velocity.y) : CGPoint());
  }
  auto way = pan->translationInView(this);
  pan->setTranslationInView({}, this);
  auto [least, most] = limits();
  auto offset = contentOffset();
  for (int i : {0, 1}) {
    if (!scrolls(i)) continue;
    auto at = held_.*axes[i] -= way.*axes[i], first = least.*axes[i], last = most.*axes[i];
    CGFloat length = std::max(bounds().size.*lengths[i], 1.0);
    if (bounces_ && at < first) at = first - resisted(first - at, length);
    if (bounces_ && at > last) at = last + resisted(at - last, length);
    offset.*axes[i] = bounces_ ? at : std::clamp(at, first, last);
  }
  moveTo(offset);
}
void UIScrollView::beginDrag() {
  stop();
  dragging_ = true;
  changeScrolling(1);
  // The way that told a drag from a touch moves nothing.
  constexpr CGFloat slack = 10;
  auto way = pan_->translationInView(this);
  CGFloat counts = std::max(0.0, 1 - slack / std::max(std::hypot(way.x, way.y), slack));
  pan_->setTranslationInView({way.x * counts, way.y * counts}, this);

  auto [least, most] = limits();
  held_ = contentOffset();
  for (int i : {0, 1}) {
    auto& at = held_.*axes[i];
    CGFloat length = std::max(bounds().size.*lengths[i], 1.0);
    if (at < least.*axes[i]) at = least.*axes[i] - unresisted(least.*axes[i] - at, length);
    if (at > most.*axes[i]) at = most.*axes[i] + unresisted(at - most.*axes[i], length);
  }
  showIndicators(true);
  if (auto told = delegate()) told->scrollViewWillBeginDragging(this);
}

CGPoint UIScrollView::restingPlace(CGPoint velocity) const {
  auto place = contentOffset();
  double seconds = decelerationRate_ / (1 - decelerationRate_) / 1000;
  for (int i : {0, 1}) {
    if (!scrolls(i)) continue;
    auto& at = place.*axes[i];
    CGFloat page = bounds().size.*lengths[i], speed = velocity.*axes[i];
    if (!pagingEnabled_ || page <= 0)
      at += speed * seconds;
    else
      at = page * (std::abs(speed) < 100 ? std::round(at / page)
                   : speed > 0           ? std::ceil(at / page)
                                         : std::floor(at / page));
  }
  return place;
}
void UIScrollView::endDrag(CGPoint velocity) {
  if (!dragging_) return;
  Ref<UIScrollView> alive = this;
  auto natural = restingPlace(velocity);
  auto [least, most] = edges_ = limits();
  auto proposed = clamp(natural, least, most), target = proposed;
  auto told = delegate();
  if (told)
    told->scrollViewWillEndDraggingWithVelocityTargetContentOffset(this, {velocity.x / 1000, velocity.y / 1000},
                                                                   target);
  tracking_ = dragging_ = false;
  if (target != proposed) edges_ = {{-HUGE_VAL, -HUGE_VAL}, {HUGE_VAL, HUGE_VAL}};
  if (target == proposed && bounces_ && !pagingEnabled_) target = natural;  // and back from beyond the edge

  bool glides = (target != contentOffset() || proposed != contentOffset()) && movement_ == Movement::None;
  if (told) told->scrollViewDidEndDraggingWillDecelerate(this, glides);
  if (glides && movement_ == Movement::None) {
    if (told) told->scrollViewWillBeginDecelerating(this);
    velocity_ = velocity;
    begin(Movement::Glide, target);
  }
  changeScrolling(-1);
  if (movement_ == Movement::None) showIndicators(false);
}

// ---- moving by itself

void UIScrollView::begin(Movement movement, CGPoint target) {
  movement_ = movement;
  from_ = contentOffset();
  target_ = target;
  time_ = CACurrentMediaTime();
  if (movement == Movement::Glide) changeScrolling(1);
  frames_ = CADisplayLink::displayLinkWithTargetSelector(this, "step");
  frames_->addToRunLoopForMode(NSRunLoop::mainRunLoop(), NSRunLoopCommonModes);
  showIndicators(true);
}
void UIScrollView::stop() {
  auto ended = std::exchange(movement_, Movement::None);
  if (ended == Movement::None) return;
  frames_->invalidate();
  frames_ = nullptr;
  if (ended == Movement::Glide) changeScrolling(-1);
  if (!dragging_) showIndicators(false);
  auto told = delegate();
  if (!told) return;
  ended == Movement::Glide ? told->scrollViewDidEndDecelerating(this) : told->scrollViewDidEndScrollingAnimation(this);
}
void UIScrollView::step() {
  Ref<UIScrollView> alive = this;
  double now = CACurrentMediaTime();
  bool goesOn = movement_ == Movement::Glide ? glideOn(now - std::exchange(time_, now)) : animateOn(now);
  if (!goesOn) stop();
}

bool UIScrollView::animateOn(double now) {
  constexpr double duration = 0.3;
  double part = from_ == target_ ? 1 : std::min(1.0, (now - time_) / duration);
  double eased = part * part * (3 - 2 * part);
  moveTo({from_.x + (target_.x - from_.x) * eased, from_.y + (target_.y - from_.y) * eased});
  return part < 1;
}

// Inside of the edges the content loses speed on its way to the target; beyond them a spring draws it back.
bool UIScrollView::glideOn(double seconds) {
  constexpr double spring = 12, near = 0.25, slow = 20;
  double lasts = pagingEnabled_ ? 0.1 : decelerationRate_ / (1 - decelerationRate_) / 1000;
  auto offset = contentOffset(), end = clamp(target_, edges_.least, edges_.most);
  auto edge = clamp(offset, edges_.least, edges_.most);
  bool rests = true;
  for (auto axis : axes) {
    auto &at = offset.*axis, &speed = velocity_.*axis;
    if (CGFloat beyond = at - edge.*axis) {
      CGFloat pull = speed + spring * beyond, left = std::exp(-spring * seconds);
      at = edge.*axis + (beyond + pull * seconds) * left;
      speed = (speed - spring * pull * seconds) * left;
    } else {
      at = target_.*axis + (at - target_.*axis) * std::exp(-seconds / lasts);
      speed = (target_.*axis - at) / lasts;
    }
    rests &= std::abs(at - end.*axis) < near && std::abs(speed) < slow;
  }
  moveTo(rests ? end : offset);
  return !rests;
}

// ---- indicators

void UIScrollView::flashScrollIndicators() {
  showIndicators(true);
  if (movement_ == Movement::None && !dragging_) showIndicators(false);
}
void UIScrollView::showIndicators(bool shown) {
  placeIndicators();
  for (auto& bar : indicators_)
    if (bar) bar->setOpacity(shown ? 1 : 0);
}
void UIScrollView::placeIndicators() {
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
    bool white = indicatorStyle_ == UIScrollViewIndicatorStyleWhite;
    bar->setBackgroundColor(UIColor::colorWithWhiteAlpha(white ? 1 : 0, 0.35)->CGColor());
    CGFloat length = std::max(shortest, room * shows / content);
    CGFloat part = std::clamp(contentOffset().*axes[i] / (content - shows), 0.0, 1.0);
    CGRect frame{visible.origin, {thickness, thickness}};
    frame.origin.*axes[i] += gap + part * (room - length);
    frame.size.*lengths[i] = length;
    frame.origin.*axes[1 - i] += visible.size.*lengths[1 - i] - gap - thickness;
    bar->setFrame(frame);
  }
  CATransaction::commit();
}
