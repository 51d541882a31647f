#include "platform/UIKit/Gestures/UIPinchGestureRecognizer.h"

#include <algorithm>
#include <cmath>

IMPLEMENT(UIPinchGestureRecognizer)

static constexpr double slack = 8;

CGFloat UIPinchGestureRecognizer::scale() const { return scale_; }
void UIPinchGestureRecognizer::setScale(CGFloat scale) {
  if (scale <= 0) return;
  change("scale", [&] { scale_ = scale; });
  referenceDistance_ = fingerDistance() / scale;
  motion_.clear();
}
CGFloat UIPinchGestureRecognizer::velocity() const { return motion_.velocityAt(eventTime()).x; }
void UIPinchGestureRecognizer::reset() {
  referenceDistance_ = 0;
  scale_ = 1;
  motion_.clear();
}

CGFloat UIPinchGestureRecognizer::fingerDistance() const {
  if (numberOfTouches() < 2) return referenceDistance_ * scale_;
  auto one = locationOfTouchInView(0, nullptr), other = locationOfTouchInView(1, nullptr);
  return std::max(std::hypot(one.x - other.x, one.y - other.y), 1.0);
}

// Called when a finger joins or leaves. Without the new reference, the scale would jump.
void UIPinchGestureRecognizer::updateReferenceDistance() {
  if (numberOfTouches() > 1) referenceDistance_ = fingerDistance() / scale_;
}
// Of three fingers, the first one is ignored: it may be the hand that holds the device.
void UIPinchGestureRecognizer::touchesBegan() {
  if (numberOfTouches() > maximumTouches()) ignoreTouch(touchesDown().front());
  if (numberOfTouches() == 1) start_ = location();
  updateReferenceDistance();
}
void UIPinchGestureRecognizer::touchesMoved() {
  // A single finger that moves isn't a pinch, and other recognizers may be waiting for this one to fail.
  if (numberOfTouches() < 2) {
    bool drags = std::hypot(location().x - start_.x, location().y - start_.y) > slack;
    return drags && !hasBegun() ? fail() : void();
  }
  if (!hasBegun() && std::abs(fingerDistance() - referenceDistance_) < slack) return;
  change("scale", [&] { scale_ = fingerDistance() / referenceDistance_; });
  motion_.addPosition({scale_, 0}, eventTime());
  setState(hasBegun() ? UIGestureRecognizerStateChanged : UIGestureRecognizerStateBegan);
}
void UIPinchGestureRecognizer::touchesEnded() {
  updateReferenceDistance();
  if (!numberOfTouches()) hasBegun() ? setState(UIGestureRecognizerStateEnded) : fail();
}
