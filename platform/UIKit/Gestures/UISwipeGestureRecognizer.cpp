#include "platform/UIKit/Gestures/UISwipeGestureRecognizer.h"

#include <cmath>

IMPLEMENT(UISwipeGestureRecognizer)

static constexpr double shortest = 50, longestTime = 0.5, slack = 10;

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
  double along = std::max(std::abs(x), std::abs(y)), aside = std::min(std::abs(x), std::abs(y));
  if (along < slack) return;
  auto way = std::abs(x) > std::abs(y)
                 ? (x > 0 ? UISwipeGestureRecognizerDirectionRight : UISwipeGestureRecognizerDirectionLeft)
                 : (y > 0 ? UISwipeGestureRecognizerDirectionDown : UISwipeGestureRecognizerDirectionUp);
  if (!(direction_ & way) || aside > along / 2 || eventTime() - startTime_ > longestTime) return fail();
  if (along >= shortest && numberOfTouches() == numberOfTouchesRequired_) setState(UIGestureRecognizerStateRecognized);
}
void UISwipeGestureRecognizer::touchesEnded() {
  if (!numberOfTouches()) fail();
}
