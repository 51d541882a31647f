#include "platform/CoreAnimation/CAAnimation.h"

#include <algorithm>
#include <cmath>

#include "platform/Foundation/Time/Clock.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/Runtime/Values/NSString.h"

IMPLEMENT(CAAnimation)

double CACurrentMediaTime() { return double(Clock::current().uptime()) / 1e9; }

CAAnimation::State CAAnimation::stateAt(double seconds) const {
  auto fills = [&](const char* where) {
    return fillMode_ && (fillMode_->isEqualToString(where) || fillMode_->isEqualToString(kCAFillModeBoth));
  };
  auto paced = [&](double part) { return timingFunction_ ? timingFunction_->progressAt(part) : part; };
  if (seconds < 0) return {0, fills(kCAFillModeBackwards), false};
  double there = duration_ > 0 ? duration_ : 1e-9, round = autoreverses_ ? 2 * there : there;
  if (seconds >= round * (repeatCount_ > 0 ? repeatCount_ : 1))
    return {autoreverses_ ? 0.0 : 1.0, fills(kCAFillModeForwards), true};
  double part = std::fmod(seconds, round) / there;
  return {paced(part > 1 ? 2 - part : part), true, false};
}

void CAAnimation::notifyStart() {
  if (auto told = delegate()) told->animationDidStart(this);
}
void CAAnimation::notifyStop(bool finished) {
  KeepAlive alive(this);
  if (auto told = delegate()) told->animationDidStopFinished(this, finished);
  if (auto then = std::exchange(completion, nullptr)) then(finished);
}
