#include "platform/UIKit/Controllers/BackSwipe.h"

#include <cmath>

#include "platform/Runtime/Values/Values.h"

IMPLEMENT(BackSwipe)

static constexpr CGFloat edgeWidth = 24;

void BackSwipe::init(const Object& target, Selector action, Condition canSwipeBack) {
  UIPanGestureRecognizer::init(target, action);
  setMaximumNumberOfTouches(1);
  canSwipeBack_ = std::move(canSwipeBack);
}
void BackSwipe::touchesBegan() {
  UIPanGestureRecognizer::touchesBegan();
  if (hasBegun()) return;
  start_ = location();
  if (locationInView(view()).x > edgeWidth || !canSwipeBack_()) return fail();
  // Other drags of this finger, such as scrolling, can only begin after this recognizer has failed.
  for (auto& touch : touchesDown()) {
    auto recognizers = touch->gestureRecognizers();
    for (auto& other : *recognizers)
      if (is<UIPanGestureRecognizer>(other) && other.root() != this)
        as<UIPanGestureRecognizer>(other)->requireGestureRecognizerToFail(this);
  }
}
// If the finger first moves up or down, this recognizer fails, so that the finger can scroll.
void BackSwipe::touchesMoved() {
  if (!hasBegun() && std::abs(location().y - start_.y) > std::abs(location().x - start_.x)) return fail();
  UIPanGestureRecognizer::touchesMoved();
}
