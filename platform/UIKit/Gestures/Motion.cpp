#include "platform/UIKit/Gestures/Motion.h"

static constexpr double window = 0.1, restTime = 0.05;

void Motion::addPosition(CGPoint position, double time) {
  if (!samples_.empty() && samples_.back().position == position)
    return;  // the event of a lifted finger repeats its last position
  samples_.push_back({position, time});
  while (samples_.size() > 2 && time - samples_[1].time > window) samples_.pop_front();
}
CGPoint Motion::velocityAt(double time) const {
  if (samples_.size() < 2) return {};
  auto &from = samples_.front(), &to = samples_.back();
  double seconds = to.time - from.time;
  if (time - to.time > restTime || seconds <= 0) return {};
  return {(to.position.x - from.position.x) / seconds, (to.position.y - from.position.y) / seconds};
}
