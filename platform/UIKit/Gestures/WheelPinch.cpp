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
void WheelPinch::point(Phase phase, double time) const {
  std::vector<PointerInput> fingers;
  for (int side : {-1, 1})
    fingers.push_back({phase, {middle_.x + side * apart_ / 2, middle_.y}, time, side - 10, middle_});
  Touches::point(fingers);
}
// The first points only tell the gesture from a touch. Web pages need the most of them.
void WheelPinch::begin(CGPoint place, bool spreads) {
  constexpr CGFloat near = 100, far = 400, slack = 31;
  middle_ = place;
  apart_ = spreads ? near : far;
  double now = CACurrentMediaTime();
  point(Phase::Down, now - 2 * frame);
  apart_ += spreads ? slack : -slack;
  point(Phase::Move, now - frame);
}
void WheelPinch::turn(const WheelInput& input) {
  constexpr double notch = 60, timesANotch = 1.2, rest = 0.3;
  spread(input.point, std::pow(timesANotch, input.way.y / notch), rest);
}
void WheelPinch::spread(CGPoint place, double times, double rest) {
  constexpr double near = 40;
  if (rest_ && std::hypot(place.x - middle_.x, place.y - middle_.y) > near) end();
  if (times == 1 || times <= 0 || (!rest_ && Touches::isAnyDown())) return;
  if (!rest_) begin(place, times > 1);
  apart_ *= times;
  point(Phase::Move, CACurrentMediaTime());
  if (rest_) rest_->invalidate();
  rest_ = NSTimer::timerWithTimeIntervalTargetSelectorUserInfoRepeats(rest, this, "end", nullptr, false);
  NSRunLoop::mainRunLoop()->addTimerForMode(rest_, NSRunLoopCommonModes);
}
void WheelPinch::end() {
  auto timer = std::exchange(rest_, nullptr);
  if (!timer) return;
  timer->invalidate();
  point(Phase::Up, CACurrentMediaTime());
}
