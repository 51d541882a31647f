#include "platform/UIKit/Gestures/Motion.h"

static constexpr double lately = 0.1, rest = 0.05;

void Motion::addPosition(CGPoint place, double time) {
  if (!samples_.empty() && samples_.back().at == place) return;  // a finger that leaves has not moved once more
  samples_.push_back({place, time});
  while (samples_.size() > 2 && time - samples_[1].time > lately) samples_.pop_front();
}
CGPoint Motion::velocityAt(double time) const {
  if (samples_.size() < 2) return {};
  auto &from = samples_.front(), &to = samples_.back();
  double seconds = to.time - from.time;
  if (time - to.time > rest || seconds <= 0) return {};
  return {(to.at.x - from.at.x) / seconds, (to.at.y - from.at.y) / seconds};
}
