/*
 * Measures every move from the place and time at which the latest finger landed. Moves shorter
 * than `slack` are left undecided; after that, a wrong direction, a crooked path or too much time
 * makes the gesture fail, and enough distance with the required fingers makes it succeed.
 */
#include "platform/UIKit/Gestures/UISwipeGestureRecognizer.h"

#include <algorithm>
#include <cmath>

IMPLEMENT(UISwipeGestureRecognizer)

static constexpr double minimumDistance = 50, maximumDuration = 0.5, slack = 10;

UISwipeGestureRecognizer::UISwipeGestureRecognizer() {
  direction_ = UISwipeGestureRecognizerDirectionRight;
  numberOfTouchesRequired_ = 1;
}
void UISwipeGestureRecognizer::touchesBegan() {
  if (numberOfTouches() > numberOfTouchesRequired_) return fail();
  start_ = location();
  startTime_ = eventTime();
}
void UISwipeGestureRecognizer::touchesMoved() {
  double x = location().x - start_.x, y = location().y - start_.y;
  double distance = std::max(std::abs(x), std::abs(y)), deviation = std::min(std::abs(x), std::abs(y));
  if (distance < slack) return;
  auto direction = std::abs(x) > std::abs(y)
                       ? (x > 0 ? UISwipeGestureRecognizerDirectionRight : UISwipeGestureRecognizerDirectionLeft)
                       : (y > 0 ? UISwipeGestureRecognizerDirectionDown : UISwipeGestureRecognizerDirectionUp);
  // After 60 points to the right, a deviation of 30 points is still accepted, and 31 fail.
  if (!(direction_ & direction) || deviation > distance / 2 || eventTime() - startTime_ > maximumDuration)
    return fail();
  // With too few fingers the gesture stays undecided, since another finger may still land.
  if (distance >= minimumDistance && numberOfTouches() == numberOfTouchesRequired_)
    setState(UIGestureRecognizerStateRecognized);
}
void UISwipeGestureRecognizer::touchesEnded() {
  if (!numberOfTouches()) fail();
}
