#include "platform/UIKit/Gestures/WheelPinch.h"

#include <cmath>

#include "platform/CoreAnimation/CAAnimation.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/UIKit/Gestures/Touches.h"

IMPLEMENT(WheelPinch)

using Phase = PointerInput::Phase;
static constexpr double frame = 1 / 60.0;

WheelPinch& WheelPinch::shared() {
  static auto& pinch = *new Ref<WheelPinch>(make<WheelPinch>());
  return *pinch;
}

// Sends an event with both fingers, which lie side by side around the center.
void WheelPinch::sendFingerEvents(Phase phase, double time) const {
  std::vector<PointerInput> fingers;
  for (int side : {-1, 1})
    fingers.push_back({phase, {center_.x + side * fingerDistance_ / 2, center_.y}, time, side - 10, center_});
  Touches::handlePointers(fingers);
}
// Puts both fingers down and changes their distance by `slack`. Gesture recognizers ignore the first few points of a
// pinch. Web pages ignore more points than other views, so `slack` is large enough for them.
void WheelPinch::startPinch(CGPoint center, bool isSpreading) {
  constexpr CGFloat smallDistance = 100, largeDistance = 400, slack = 31;
  center_ = center;
  fingerDistance_ = isSpreading ? smallDistance : largeDistance;
  double now = CACurrentMediaTime();
  sendFingerEvents(Phase::Down, now - 2 * frame);
  fingerDistance_ += isSpreading ? slack : -slack;
  sendFingerEvents(Phase::Move, now - frame);
}
void WheelPinch::pinchByWheel(const WheelInput& input) {
  constexpr double notch = 60, scalePerNotch = 1.2, endDelay = 0.3;
  pinchBy(input.point, std::pow(scalePerNotch, input.distance.y / notch), endDelay);
}
void WheelPinch::pinchBy(CGPoint center, double scale, double endDelay) {
  constexpr double maximumMove = 40;
  if (endTimer_ && std::hypot(center.x - center_.x, center.y - center_.y) > maximumMove) end();
  if (scale == 1 || scale <= 0 || (!endTimer_ && Touches::isAnyDown())) return;
  if (!endTimer_) startPinch(center, scale > 1);
  fingerDistance_ *= scale;
  sendFingerEvents(Phase::Move, CACurrentMediaTime());
  if (endTimer_) endTimer_->invalidate();
  endTimer_ = NSTimer::timerWithTimeIntervalTargetSelectorUserInfoRepeats(endDelay, this, "end", nullptr, false);
  NSRunLoop::mainRunLoop()->addTimerForMode(endTimer_, NSRunLoopCommonModes);
}
void WheelPinch::end() {
  auto timer = std::exchange(endTimer_, nullptr);
  if (!timer) return;
  timer->invalidate();
  sendFingerEvents(Phase::Up, CACurrentMediaTime());
}
