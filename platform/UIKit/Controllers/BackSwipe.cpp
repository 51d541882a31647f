#include "platform/UIKit/Controllers/BackSwipe.h"

#include <cmath>

#include "platform/Runtime/Values/Values.h"

IMPLEMENT(BackSwipe)

static constexpr CGFloat edge = 24;

void BackSwipe::init(const Object& target, Selector action, Question leadsBack) {
  UIPanGestureRecognizer::init(target, action);
  setMaximumNumberOfTouches(1);
  leadsBack_ = std::move(leadsBack);
}
void BackSwipe::touchesBegan() {
  UIPanGestureRecognizer::touchesBegan();
  if (hasBegun()) return;
  start_ = location();
  if (locationInView(view()).x > edge || !leadsBack_()) return fail();
  // What scrolls below the finger waits until it is known where that goes.
  for (auto& touch : touchesDown()) {
    auto all = touch->gestureRecognizers();
    for (auto& other : *all)
      if (is<UIPanGestureRecognizer>(other) && other.root() != this)
        as<UIPanGestureRecognizer>(other)->requireGestureRecognizerToFail(this);
  }
}
// Whoever moves up or down first scrolls.
void BackSwipe::touchesMoved() {
  if (!hasBegun() && std::abs(location().y - start_.y) > std::abs(location().x - start_.x)) return fail();
  UIPanGestureRecognizer::touchesMoved();
}
