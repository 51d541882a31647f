#include "platform/UIKit/Scrolling/Gliding.h"

#include <algorithm>
#include <cmath>

static constexpr CGFloat CGPoint::*axes[] = {&CGPoint::x, &CGPoint::y};
static constexpr CGFloat CGSize::*lengths[] = {&CGSize::width, &CGSize::height};

CGPoint ScrollLimits::clamp(CGPoint offset) const {
  return {std::clamp(offset.x, least.x, most.x), std::clamp(offset.y, least.y, most.y)};
}

static constexpr CGFloat follows = 0.55;  // of the finger's first points beyond an edge

CGPoint ScrollLimits::addResistance(CGPoint held, CGSize view) const {
  auto edge = clamp(held);
  for (int i : {0, 1}) {
    CGFloat length = std::max(view.*lengths[i], 1.0), way = held.*axes[i] - edge.*axes[i];
    held.*axes[i] = edge.*axes[i] + std::copysign(length - length / (std::abs(way) * follows / length + 1), way);
  }
  return held;
}
CGPoint ScrollLimits::removeResistance(CGPoint offset, CGSize view) const {
  auto edge = clamp(offset);
  for (int i : {0, 1}) {
    CGFloat length = std::max(view.*lengths[i], 1.0), way = offset.*axes[i] - edge.*axes[i];
    CGFloat beyond = std::min(std::abs(way), 0.99 * length);
    offset.*axes[i] = edge.*axes[i] + std::copysign(beyond * length / (length - beyond) / follows, way);
  }
  return offset;
}

bool Gliding::step(CGPoint& offset, double seconds) {
  constexpr double spring = 12, near = 0.25, slow = 20;
  constexpr double creep = 30;  // the least speed: the last points would take seconds that nobody sees
  auto edge = limits.clamp(offset), end = limits.clamp(target);
  bool rests = true;
  for (auto axis : axes) {
    auto &at = offset.*axis, &speed = velocity.*axis;
    CGFloat beyond = at - edge.*axis;
    if (beyond && edge.*axis == end.*axis && target.*axis != end.*axis) {
      CGFloat pull = speed + spring * beyond, left = std::exp(-spring * seconds);
      at = edge.*axis + (beyond + pull * seconds) * left;
      speed = (speed - spring * pull * seconds) * left;
    } else {
      CGFloat left = target.*axis - at;
      CGFloat way = std::max(std::abs(left) * (1 - std::exp(-seconds / timeConstant)), creep * seconds);
      at = way < std::abs(left) ? at + std::copysign(way, left) : target.*axis;
      speed = (target.*axis - at) / timeConstant;
    }
    rests &= std::abs(at - end.*axis) < near && std::abs(speed) < slow;
  }
  if (rests) offset = end;
  return !rests;
}
