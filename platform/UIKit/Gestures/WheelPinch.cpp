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

// Side by side.
void WheelPinch::sendFingers(Phase phase, double time) const {
  std::vector<PointerInput> fingers;
  for (int side : {-1, 1})
    fingers.push_back({phase, {middle_.x + side * fingerDistance_ / 2, middle_.y}, time, side - 10, middle_});
  Touches::handlePointers(fingers);
}
// The first points only tell the gesture from a touch. Web pages need the most of them.
void WheelPinch::startPinch(CGPoint place, bool spreads) {
  constexpr CGFloat near = 100, far = 400, slack = 31;
  middle_ = place;
  fingerDistance_ = spreads ? near : far;
  double now = CACurrentMediaTime();
  sendFingers(Phase::Down, now - 2 * frame);
  fingerDistance_ += spreads ? slack : -slack;
  sendFingers(Phase::Move, now - frame);
}
void WheelPinch::pinchByWheel(const WheelInput& input) {
  constexpr double notch = 60, timesANotch = 1.2, rest = 0.3;
  pinchBy(input.point, std::pow(timesANotch, input.way.y / notch), rest);
}
void WheelPinch::pinchBy(CGPoint place, double times, double rest) {
  constexpr double near = 40;
  if (endTimer_ && std::hypot(place.x - middle_.x, place.y - middle_.y) > near) end();
  if (times == 1 || times <= 0 || (!endTimer_ && Touches::isAnyDown())) return;
  if (!endTimer_) startPinch(place, times > 1);
  fingerDistance_ *= times;
  sendFingers(Phase::Move, CACurrentMediaTime());
  if (endTimer_) endTimer_->invalidate();
  endTimer_ = NSTimer::timerWithTimeIntervalTargetSelectorUserInfoRepeats(rest, this, "end", nullptr, false);
  NSRunLoop::mainRunLoop()->addTimerForMode(endTimer_, NSRunLoopCommonModes);
}
void WheelPinch::end() {
  auto timer = std::exchange(endTimer_, nullptr);
  if (!timer) return;
  timer->invalidate();
  sendFingers(Phase::Up, CACurrentMediaTime());
}
