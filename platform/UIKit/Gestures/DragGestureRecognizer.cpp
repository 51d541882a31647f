#include "platform/UIKit/Gestures/DragGestureRecognizer.h"

#include <algorithm>
#include <cmath>

#include "platform/UIKit/Gestures/Touches.h"

IMPLEMENT(DragGestureRecognizer)

CGFloat DragGestureRecognizer::Finger::distanceNow() const {
  auto location = touch->locationInView(nullptr);
  return std::hypot(location.x - start.x, location.y - start.y);
}
void DragGestureRecognizer::removeLiftedFingers() {
  std::erase_if(fingers_, [](auto& finger) { return !finger.touch->isDown(); });
}
CGFloat DragGestureRecognizer::farthestFingerMovement() const {
  CGFloat farthest = 0;
  for (auto& finger : fingers_) farthest = std::max(farthest, finger.distance);
  return farthest;
}
std::vector<Ref<UITouch>> DragGestureRecognizer::fingersOnView() const {
  std::vector<Ref<UITouch>> touches;
  for (auto& finger : fingers_) touches.push_back(finger.touch);
  return touches;
}
bool DragGestureRecognizer::isAnyOfSeveralFingersMoving() const {
  return fingers_.size() > 1 && farthestFingerMovement() >= Touches::dragThreshold;
}

void DragGestureRecognizer::touchesBegan() {
  auto latest = touchesDown().back();
  std::erase_if(fingers_, [&](auto& finger) { return finger.touch == latest; });
  fingers_.push_back({latest});
  removeLiftedFingers();
  for (auto& finger : fingers_) finger = {finger.touch, finger.touch->locationInView(nullptr)};
  UIPanGestureRecognizer::touchesBegan();
}
// Ignores fingers that have hardly moved. At least one finger always stays in the gesture, otherwise the gesture would
// never end.
void DragGestureRecognizer::touchesMoved() {
  constexpr CGFloat restingShare = 1.0 / 3;  // relative to the distance of the finger that has moved farthest
  removeLiftedFingers();
  for (auto& finger : fingers_) finger.distance = std::max(finger.distance, finger.distanceNow());
  if (isAnyOfSeveralFingersMoving())
    for (auto& finger : fingers_)
      if (finger.distance < farthestFingerMovement() * restingShare && numberOfTouches() > 1) ignoreTouch(finger.touch);
  UIPanGestureRecognizer::touchesMoved();
}
void DragGestureRecognizer::reset() {
  removeLiftedFingers();
  UIPanGestureRecognizer::reset();
}
// An ignored finger takes part again once it moves far enough.
bool DragGestureRecognizer::canRejoin(const UITouch& touch) const {
  return std::any_of(fingers_.begin(), fingers_.end(), [&](auto& finger) {
    return finger.touch.get() == &touch && finger.distanceNow() >= Touches::dragThreshold;
  });
}
