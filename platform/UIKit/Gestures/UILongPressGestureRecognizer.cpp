#include "platform/UIKit/Gestures/UILongPressGestureRecognizer.h"

#include <cmath>

IMPLEMENT(UILongPressGestureRecognizer)

static constexpr double maximumPause = 0.35;

UILongPressGestureRecognizer::UILongPressGestureRecognizer() {
  minimumPressDuration_ = 0.5;
  allowableMovement_ = 10;
  numberOfTouchesRequired_ = 1;
}

void UILongPressGestureRecognizer::touchesBegan() {
  if (hasBegun()) return;
  if (numberOfTouches() > numberOfTouchesRequired_) return fail();
  start_ = location();
  if (numberOfTouches() == numberOfTouchesRequired_) startTimer(minimumPressDuration_);
}
void UILongPressGestureRecognizer::touchesMoved() {
  if (hasBegun()) return setState(UIGestureRecognizerStateChanged);
  if (std::hypot(location().x - start_.x, location().y - start_.y) > allowableMovement_) fail();
}
void UILongPressGestureRecognizer::touchesEnded() {
  if (hasBegun()) return numberOfTouches() ? void() : setState(UIGestureRecognizerStateEnded);
  if (numberOfTouches()) return;
  ++taps_ > numberOfTapsRequired_ ? fail() : startTimer(maximumPause);
}
void UILongPressGestureRecognizer::timerFired() {
  if (hasBegun()) return;
  bool pressed = numberOfTouches() == numberOfTouchesRequired_ && taps_ == numberOfTapsRequired_;
  pressed ? setState(UIGestureRecognizerStateBegan) : fail();
}
