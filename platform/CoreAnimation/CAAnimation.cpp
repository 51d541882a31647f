#include "platform/CoreAnimation/CAAnimation.h"

#include <algorithm>
#include <cmath>

#include "platform/Foundation/Time/Clock.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/Runtime/Values/NSString.h"

IMPLEMENT(CAAnimation)

double CACurrentMediaTime() { return double(Clock::current().uptime()) / 1e9; }

CAAnimation::State CAAnimation::stateAt(double seconds) const {
  auto fillsWith = [&](const char* where) {
    return fillMode_ && (fillMode_->isEqualToString(where) || fillMode_->isEqualToString(kCAFillModeBoth));
  };
  auto progressAt = [&](double part) { return timingFunction_ ? timingFunction_->progressAt(part) : part; };
  if (seconds < 0) return {0, fillsWith(kCAFillModeBackwards), false};
  double oneWay = duration_ > 0 ? duration_ : 1e-9, cycle = autoreverses_ ? 2 * oneWay : oneWay;
  if (seconds >= cycle * (repeatCount_ > 0 ? repeatCount_ : 1))
    return {autoreverses_ ? 0.0 : 1.0, fillsWith(kCAFillModeForwards), true};
  double part = std::fmod(seconds, cycle) / oneWay;
  return {progressAt(part > 1 ? 2 - part : part), true, false};
}

void CAAnimation::notifyStart() {
  if (auto listener = delegate()) listener->animationDidStart(this);
}
void CAAnimation::notifyStop(bool finished) {
  KeepAlive alive(this);
  if (auto listener = delegate()) listener->animationDidStopFinished(this, finished);
  if (auto onCompletion = std::exchange(completion, nullptr)) onCompletion(finished);
}
