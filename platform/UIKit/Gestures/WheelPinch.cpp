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

// The first few points only tell the gesture from a touch.
void WheelPinch::begin(CGPoint place, bool spreads) {
  constexpr CGFloat near = 100, far = 400, slack = 10;
  middle_ = place;
  apart_ = spreads ? near : far;
  double now = CACurrentMediaTime();
  Touches::pointWithTwo({Phase::Down, middle_, now - 2 * frame}, apart_);
  apart_ += spreads ? slack : -slack;
  Touches::pointWithTwo({Phase::Move, middle_, now - frame}, apart_);
}
void WheelPinch::turn(const WheelInput& input) {
  constexpr double rest = 0.3, notch = 60, timesANotch = 1.2, near = 40;
  if (rest_ && std::hypot(input.point.x - middle_.x, input.point.y - middle_.y) > near) end();
  if (!input.way.y || (!rest_ && Touches::isAnyDown())) return;
  if (!rest_) begin(input.point, input.way.y > 0);
  apart_ *= std::pow(timesANotch, input.way.y / notch);
  Touches::pointWithTwo({Phase::Move, middle_, CACurrentMediaTime()}, apart_);
  if (rest_) rest_->invalidate();
  rest_ = NSTimer::timerWithTimeIntervalTargetSelectorUserInfoRepeats(rest, this, "end", nullptr, false);
  NSRunLoop::mainRunLoop()->addTimerForMode(rest_, NSRunLoopCommonModes);
}
void WheelPinch::end() {
  auto timer = std::exchange(rest_, nullptr);
  if (!timer) return;
  timer->invalidate();
  Touches::pointWithTwo({Phase::Up, middle_, CACurrentMediaTime()}, apart_);
}
