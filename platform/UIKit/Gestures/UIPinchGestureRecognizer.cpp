#include "platform/UIKit/Gestures/UIPinchGestureRecognizer.h"

#include <cmath>

IMPLEMENT(UIPinchGestureRecognizer)

static constexpr double slack = 8;

CGFloat UIPinchGestureRecognizer::scale() const { return scale_; }
void UIPinchGestureRecognizer::setScale(CGFloat scale) {
  if (scale <= 0) return;
  change("scale", [&] { scale_ = scale; });
  apart_ = distance() / scale;
  motion_.clear();
}
CGFloat UIPinchGestureRecognizer::velocity() const { return motion_.velocityAt(now()).x; }
void UIPinchGestureRecognizer::reset() {
  apart_ = 0;
  scale_ = 1;
  motion_.clear();
}

CGFloat UIPinchGestureRecognizer::distance() const {
  if (numberOfTouches() < 2) return apart_ * scale_;
  auto one = locationOfTouchInView(0, nullptr), other = locationOfTouchInView(1, nullptr);
  return std::max(std::hypot(one.x - other.x, one.y - other.y), 1.0);
}

// Fingers that join or leave spread nothing.
void UIPinchGestureRecognizer::measure() {
  if (numberOfTouches() > 1) apart_ = distance() / scale_;
}
// The latest two fingers pinch: the first of three may be a palm that holds the device.
void UIPinchGestureRecognizer::touchesBegan() {
  if (numberOfTouches() > mostTouches()) leave(touchesDown().front());
  if (numberOfTouches() == 1) begin_ = location();
  measure();
}
void UIPinchGestureRecognizer::touchesMoved() {
  if (numberOfTouches() < 2) {  // one finger alone drags: others may wait for this to be known
    bool drags = std::hypot(location().x - begin_.x, location().y - begin_.y) > slack;
    return drags && !hasBegun() ? fail() : void();
  }
  if (!hasBegun() && std::abs(distance() - apart_) < slack) return;
  change("scale", [&] { scale_ = distance() / apart_; });
  motion_.add({scale_, 0}, now());
  setState(hasBegun() ? UIGestureRecognizerStateChanged : UIGestureRecognizerStateBegan);
}
void UIPinchGestureRecognizer::touchesEnded() {
  measure();
  if (!numberOfTouches()) hasBegun() ? setState(UIGestureRecognizerStateEnded) : fail();
}
