#include "platform/UIKit/Gestures/UIPanGestureRecognizer.h"

#include <cmath>

#include "platform/UIKit/Views/UIWindow.h"

IMPLEMENT(UIPanGestureRecognizer)

static constexpr double slack = 10;  // a finger that moves less counts as resting

UIPanGestureRecognizer::UIPanGestureRecognizer() {
  minimumNumberOfTouches_ = 1;
  maximumNumberOfTouches_ = UINT64_MAX;
}
void UIPanGestureRecognizer::reset() {
  translation_ = translationOrigin_ = {};
  fingers_.clear();
  motion_.clear();
}

// Adds the average movement of the fingers. A finger that joins or leaves changes their center, which doesn't count as
// movement.
void UIPanGestureRecognizer::updateTranslation() {
  auto previous = std::exchange(fingers_, {});
  auto fingers = touchesDown();
  for (auto& touch : fingers) {
    auto location = touch->locationInView(nullptr);
    for (auto& [finger, lastLocation] : previous)
      if (finger == touch)
        translation_ = {translation_.x + (location.x - lastLocation.x) / double(fingers.size()),
                        translation_.y + (location.y - lastLocation.y) / double(fingers.size())};
    fingers_.push_back({touch, location});
  }
  motion_.addPosition(translation_, eventTime());
}

void UIPanGestureRecognizer::touchesBegan() {
  updateTranslation();
  if (!hasBegun() && numberOfTouches() > maximumNumberOfTouches_) fail();
}
void UIPanGestureRecognizer::touchesMoved() {
  updateTranslation();
  if (hasBegun()) return setState(UIGestureRecognizerStateChanged);
  if (numberOfTouches() >= minimumNumberOfTouches_ && std::hypot(translation_.x, translation_.y) >= slack)
    setState(UIGestureRecognizerStateBegan);
}
void UIPanGestureRecognizer::touchesEnded() {
  updateTranslation();
  if (!numberOfTouches()) hasBegun() ? setState(UIGestureRecognizerStateEnded) : fail();
}

// Converts a distance from the window's coordinates to those of a view.
static CGPoint convertVector(CGPoint vector, const Ref<UIView>& from, const Ref<UIView>& to) {
  auto window = from ? from->window() : nullptr;
  if (!window || !to) return vector;
  auto origin = window->convertPointToView({0, 0}, to), end = window->convertPointToView(vector, to);
  return {end.x - origin.x, end.y - origin.y};
}
CGPoint UIPanGestureRecognizer::translationInView(const Ref<UIView>& view) const {
  return convertVector({translation_.x - translationOrigin_.x, translation_.y - translationOrigin_.y}, this->view(),
                       view);
}
void UIPanGestureRecognizer::setTranslationInView(CGPoint translation, const Ref<UIView>& view) {
  if (view) {
    auto origin = view->convertPointToView({0, 0}, nullptr), end = view->convertPointToView(translation, nullptr);
    translation = {end.x - origin.x, end.y - origin.y};
  }
  translationOrigin_ = {translation_.x - translation.x, translation_.y - translation.y};
}
CGPoint UIPanGestureRecognizer::velocityInView(const Ref<UIView>& view) const {
  return convertVector(motion_.velocityAt(eventTime()), this->view(), view);
}
