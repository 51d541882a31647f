// How a carousel gets from page to page.
#include <algorithm>
#include <cmath>

#include "framework/Classes/UI/Public/Carousel/QWCarouselView.h"
#include "platform/CoreAnimation/CAPropertyAnimation.h"
#include "platform/CoreAnimation/CATransaction.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/Runtime/Log.h"
#include "platform/UIKit/Gestures/Touches.h"

// ---- the position

void QWCarouselView::drawLayerInContext(const Ref<CALayer>& layer, const Ref<CGContext>& context) {
  super::drawLayerInContext(layer, context);
  if (auto shown = as<QWCarouselViewLayer>(layer)) updateOffset(shown->contentOffset());
}
void QWCarouselView::updateOffset(double position) {
  if (position == internalContentOffset() || !std::isfinite(position)) return;
  KeepAlive alive(this);
  setInternalContentOffset(position);
  auto page = nearestPage(position);
  if (page != currentPage()) updateCurrentPage(page);
  updateViewsAnimated(false);
  if (auto told = carouselDelegate_.get()) told->carouselViewDidScroll(this);
}

void QWCarouselView::setContentOffsetAnimated(double position, bool animated) {
  if (!std::isfinite(position)) return logLine("a carousel can't go to a page that is no number");
  auto animation = make<CABasicAnimation>("contentOffset");
  animation->setDuration(0.4);
  animation->setTimingFunction(CAMediaTimingFunction::functionWithControlPoints(0.2, 0.8, 1, 1));
  animation->setFromValue(box(float(animated ? internalContentOffset() : position)));
  animation->setToValue(box(float(position)));
  startOffsetAnimation(animation, position);
}
void QWCarouselView::startOffsetAnimation(const Ref<CAPropertyAnimation>& animation, double target) {
  animation->setRemovedOnCompletion(false);
  animation->setFillMode(kCAFillModeForwards);
  auto pages = this->carouselLayer();
  pages->addAnimationForKey(animation, "contentOffset");
  CATransaction::begin();
  CATransaction::setDisableActions(true);
  pages->setContentOffset(target);
  CATransaction::commit();
}

// ---- a finger, and the wheel

bool QWCarouselView::gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) {
  if (recognizer != panRecognizer_) return super::gestureRecognizerShouldBegin(recognizer);
  auto way = panRecognizer_->translationInView(this);
  return hasItems() && std::abs(way.x) >= std::abs(way.y);  // up and down is for what lies around
}
Ref<UIGestureRecognizer> QWCarouselView::scrollingRecognizer() const {
  return hasItems() ? panRecognizer_ : Ref<UIPanGestureRecognizer>();
}

void QWCarouselView::handlePanFrom(const Ref<UIPanGestureRecognizer>& pan) {
  auto state = pan->state();
  if (!hasItems() || state == UIGestureRecognizerStatePossible || state == UIGestureRecognizerStateFailed) return;
  layer()->displayIfNeeded();  // the position may have changed since it was drawn last
  if (state == UIGestureRecognizerStateBegan) {
    contentOffsetWhenStartPanning_ = internalContentOffset();
    setContentOffsetAnimated(internalContentOffset(), false);
    pan->setTranslationInView({}, this);  // the way that told a drag from a touch moves nothing
  } else if (state == UIGestureRecognizerStateChanged) {
    double start = contentOffsetWhenStartPanning_;
    double turned = convertToPageCoordinateTranslation(start, pan->translationInView(this).x);
    double caughtAt = start - std::round(start);  // a part of a page, when it was turning
    setContentOffsetAnimated(start - turned + caughtAt, false);
  } else {
    finishPan(state == UIGestureRecognizerStateEnded ? pan->velocityInView(this).x : 0);
  }
}
// A flick goes one page on from where it began, beyond it and back.
void QWCarouselView::finishPan(double velocity) {
  constexpr double flick = 300, swing = 30000;
  int64_t page = std::llround(internalContentOffset()), last = numberOfPages() - 1;
  bool goesOn = (page > 0 || velocity < 0) && (page < last || velocity > 0);
  if (!goesOn || std::abs(velocity) <= flick) return setContentOffsetAnimated(double(nearestPage(double(page))), true);
  auto target = double(nearestPage(std::round(contentOffsetWhenStartPanning_) + (velocity < 0 ? 1 : -1)));
  auto animation = make<CAKeyframeAnimation>("contentOffset");
  animation->setCalculationMode(kCAAnimationPaced);
  animation->setDuration(0.3);
  animation->setTimingFunction(CAMediaTimingFunction::functionWithName(kCAMediaTimingFunctionEaseOut));
  animation->setValues(arrayOf(float(internalContentOffset()), float(target - velocity / swing), float(target)));
  startOffsetAnimation(animation, target);
}

bool QWCarouselView::turnWheel(CGPoint onScreen) {
  auto zero = convertPointFromView({}, nullptr), end = convertPointFromView(onScreen, nullptr);
  CGPoint way{end.x - zero.x, end.y - zero.y};
  if (std::abs(way.x) <= std::abs(way.y) || numberOfPages() < 2) return false;
  double position = carouselLayer()->contentOffset();
  bool turns = Touches::isWheelGoingOn() || std::abs(position - internalContentOffset()) > 1e-3;
  auto next = nearestPage(position + (way.x < 0 ? 1 : -1));
  if (!turns && double(next) != position) setContentOffsetAnimated(double(next), true);
  return true;
}
