#include "platform/UIKit/Gestures/Motion.h"

static constexpr double lately = 0.1, rest = 0.05;

void Motion::add(CGPoint place, double time) {
  if (!places_.empty() && places_.back().at == place) return;  // a finger that leaves has not moved once more
  places_.push_back({place, time});
  while (places_.size() > 2 && time - places_[1].time > lately) places_.pop_front();
}
CGPoint Motion::velocityAt(double time) const {
  if (places_.size() < 2) return {};
  auto &from = places_.front(), &to = places_.back();
  double seconds = to.time - from.time;
  if (time - to.time > rest || seconds <= 0) return {};
  return {(to.at.x - from.at.x) / seconds, (to.at.y - from.at.y) / seconds};
}
