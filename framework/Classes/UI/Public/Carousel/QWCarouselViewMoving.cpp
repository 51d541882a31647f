// The part of QWCarouselView that moves it from page to page.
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
  if (auto pageLayer = as<QWCarouselViewLayer>(layer)) updateOffset(pageLayer->contentOffset());
}
void QWCarouselView::updateOffset(double position) {
  if (position == internalContentOffset() || !std::isfinite(position)) return;
  KeepAlive alive(this);
  setInternalContentOffset(position);
  auto page = nearestPage(position);
  if (page != currentPage()) updateCurrentPage(page);
  updateViewsAnimated(false);
  if (auto listener = carouselDelegate_.get()) listener->carouselViewDidScroll(this);
}

void QWCarouselView::setContentOffsetAnimated(double position, bool animated) {
  if (!std::isfinite(position)) return logLine("the position of a carousel must be a finite number");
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
  auto pageLayer = this->carouselLayer();
  pageLayer->addAnimationForKey(animation, "contentOffset");
  CATransaction::begin();
  CATransaction::setDisableActions(true);
  pageLayer->setContentOffset(target);
  CATransaction::commit();
}

// ---- dragging and the mouse wheel

bool QWCarouselView::gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) {
  if (recognizer != panRecognizer_) return super::gestureRecognizerShouldBegin(recognizer);
  auto movement = panRecognizer_->translationInView(this);
  // Vertical drags are left to the surrounding views.
  return hasItems() && std::abs(movement.x) >= std::abs(movement.y);
}
Ref<UIGestureRecognizer> QWCarouselView::scrollingRecognizer() const {
  return hasItems() ? panRecognizer_ : Ref<UIPanGestureRecognizer>();
}

void QWCarouselView::handlePanFrom(const Ref<UIPanGestureRecognizer>& pan) {
  auto state = pan->state();
  if (!hasItems() || state == UIGestureRecognizerStatePossible || state == UIGestureRecognizerStateFailed) return;
  layer()->displayIfNeeded();  // applies a position that has changed since the last frame
  if (state == UIGestureRecognizerStateBegan) {
    contentOffsetWhenStartPanning_ = internalContentOffset();
    setContentOffsetAnimated(internalContentOffset(), false);
    pan->setTranslationInView({}, this);  // the movement before the drag was recognized doesn't count
  } else if (state == UIGestureRecognizerStateChanged) {
    double start = contentOffsetWhenStartPanning_;
    double decrease = convertToPageCoordinateTranslation(start, pan->translationInView(this).x);
    double startFraction = start - std::round(start);  // not 0 if the drag has stopped a moving carousel
    setContentOffsetAnimated(start - decrease + startFraction, false);
  } else {
    finishPan(state == UIGestureRecognizerStateEnded ? pan->velocityInView(this).x : 0);
  }
}
// Moves to the nearest page. After a flick, moves to the page next to the one where the drag began, with a small
// overshoot.
void QWCarouselView::finishPan(double velocity) {
  constexpr double flickVelocity = 300, overshootDivisor = 30000;
  int64_t page = std::llround(internalContentOffset()), last = numberOfPages() - 1;
  bool hasNextPage = (page > 0 || velocity < 0) && (page < last || velocity > 0);
  if (!hasNextPage || std::abs(velocity) <= flickVelocity)
    return setContentOffsetAnimated(double(nearestPage(double(page))), true);
  auto target = double(nearestPage(std::round(contentOffsetWhenStartPanning_) + (velocity < 0 ? 1 : -1)));
  auto animation = make<CAKeyframeAnimation>("contentOffset");
  animation->setCalculationMode(kCAAnimationPaced);
  animation->setDuration(0.3);
  animation->setTimingFunction(CAMediaTimingFunction::functionWithName(kCAMediaTimingFunctionEaseOut));
  animation->setValues(
      arrayOf(float(internalContentOffset()), float(target - velocity / overshootDivisor), float(target)));
  startOffsetAnimation(animation, target);
}

bool QWCarouselView::scrollByWheel(CGPoint screenOffset) {
  auto zero = convertPointFromView({}, nullptr), end = convertPointFromView(screenOffset, nullptr);
  CGPoint movement{end.x - zero.x, end.y - zero.y};
  if (std::abs(movement.x) <= std::abs(movement.y) || numberOfPages() < 2) return false;
  double position = carouselLayer()->contentOffset();
  bool isMoving = Touches::isWheelContinuing() || std::abs(position - internalContentOffset()) > 1e-3;
  auto next = nearestPage(position + (movement.x < 0 ? 1 : -1));
  if (!isMoving && double(next) != position) setContentOffsetAnimated(double(next), true);
  return true;
}
