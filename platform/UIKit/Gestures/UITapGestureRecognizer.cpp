#include "platform/UIKit/Gestures/UITapGestureRecognizer.h"

#include <algorithm>
#include <cmath>

#include "platform/UIKit/Gestures/Touches.h"

IMPLEMENT(UITapGestureRecognizer)

static constexpr double maximumTapDuration = 0.75, maximumPause = 0.35;

bool UITapGestureRecognizer::isFarFromFirstTap() const {
  return std::hypot(location().x - firstTap_.x, location().y - firstTap_.y) > Touches::doubleTapDistance;
}
void UITapGestureRecognizer::touchesBegan() {
  fingers_ = std::max(fingers_, numberOfTouches());
  if (fingers_ > numberOfTouchesRequired_ || (taps_ && fingers_ == 1 && isFarFromFirstTap())) return fail();
  if (!taps_ || fingers_ > 1) firstTap_ = location();
  startTimer(maximumTapDuration);
}
void UITapGestureRecognizer::touchesMoved() {
  if (farthestMovement() > Touches::dragThreshold) fail();
}
void UITapGestureRecognizer::touchesEnded() {
  if (numberOfTouches()) return;  // the tap ends when all fingers are lifted
  if (fingers_ < numberOfTouchesRequired_) return fail();
  fingers_ = 0;
  if (++taps_ >= numberOfTapsRequired_) return setState(UIGestureRecognizerStateRecognized);
  startTimer(maximumPause);
}

// A recognizer for single taps doesn't cancel one for double taps, because a double tap starts with a single one.
bool UITapGestureRecognizer::canPreventGestureRecognizer(const Ref<UIGestureRecognizer>& other) const {
  auto tap = as<UITapGestureRecognizer>(other);
  return !tap || tap->numberOfTapsRequired() <= numberOfTapsRequired_;
}
