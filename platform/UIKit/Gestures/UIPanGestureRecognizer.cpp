#include "platform/UIKit/Gestures/UIPanGestureRecognizer.h"

#include <cmath>

#include "platform/UIKit/Views/UIWindow.h"

IMPLEMENT(UIPanGestureRecognizer)

static constexpr double slack = 10;  // a finger that means to rest moves less

UIPanGestureRecognizer::UIPanGestureRecognizer() {
  minimumNumberOfTouches_ = 1;
  maximumNumberOfTouches_ = UINT64_MAX;
}
void UIPanGestureRecognizer::reset() {
  translation_ = translationOrigin_ = {};
  fingers_.clear();
  motion_.clear();
}

// Adds the average movement of the fingers. One that joins or leaves moves their middle, which doesn't count.
void UIPanGestureRecognizer::updateTranslation() {
  auto before = std::exchange(fingers_, {});
  auto fingers = touchesDown();
  for (auto& finger : fingers) {
    auto at = finger->locationInView(nullptr);
    for (auto& [known, last] : before)
      if (known == finger)
        translation_ = {translation_.x + (at.x - last.x) / double(fingers.size()),
                        translation_.y + (at.y - last.y) / double(fingers.size())};
    fingers_.push_back({finger, at});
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

// A length of the window's space in a view's.
static CGPoint lengthIn(CGPoint length, const Ref<UIView>& from, const Ref<UIView>& to) {
  auto window = from ? from->window() : nullptr;
  if (!window || !to) return length;
  auto zero = window->convertPointToView({0, 0}, to), end = window->convertPointToView(length, to);
  return {end.x - zero.x, end.y - zero.y};
}
CGPoint UIPanGestureRecognizer::translationInView(const Ref<UIView>& view) const {
  return lengthIn({translation_.x - translationOrigin_.x, translation_.y - translationOrigin_.y}, this->view(), view);
}
void UIPanGestureRecognizer::setTranslationInView(CGPoint translation, const Ref<UIView>& view) {
  if (view) {
    auto zero = view->convertPointToView({0, 0}, nullptr), end = view->convertPointToView(translation, nullptr);
    translation = {end.x - zero.x, end.y - zero.y};
  }
  translationOrigin_ = {translation_.x - translation.x, translation_.y - translation.y};
}
CGPoint UIPanGestureRecognizer::velocityInView(const Ref<UIView>& view) const {
  return lengthIn(motion_.velocityAt(eventTime()), this->view(), view);
}
