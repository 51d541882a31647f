#include "platform/UIKit/Scrolling/Gliding.h"

#include <algorithm>
#include <cmath>

static constexpr CGFloat CGPoint::*axes[] = {&CGPoint::x, &CGPoint::y};
static constexpr CGFloat CGSize::*lengths[] = {&CGSize::width, &CGSize::height};

CGPoint ScrollLimits::clamp(CGPoint offset) const {
  return {std::clamp(offset.x, least.x, most.x), std::clamp(offset.y, least.y, most.y)};
}

// Just beyond an edge, content moves this fraction of the finger's distance.
static constexpr CGFloat followRatio = 0.55;

CGPoint ScrollLimits::addResistance(CGPoint fingerOffset, CGSize viewSize) const {
  auto edge = clamp(fingerOffset);
  for (int i : {0, 1}) {
    CGFloat length = std::max(viewSize.*lengths[i], 1.0), distance = fingerOffset.*axes[i] - edge.*axes[i];
    fingerOffset.*axes[i] =
        edge.*axes[i] + std::copysign(length - length / (std::abs(distance) * followRatio / length + 1), distance);
  }
  return fingerOffset;
}
CGPoint ScrollLimits::removeResistance(CGPoint offset, CGSize viewSize) const {
  auto edge = clamp(offset);
  for (int i : {0, 1}) {
    CGFloat length = std::max(viewSize.*lengths[i], 1.0), distance = offset.*axes[i] - edge.*axes[i];
    CGFloat beyond = std::min(std::abs(distance), 0.99 * length);
    offset.*axes[i] = edge.*axes[i] + std::copysign(beyond * length / (length - beyond) / followRatio, distance);
  }
  return offset;
}

bool Gliding::advance(CGPoint& offset, double seconds) {
  constexpr double spring = 12, restDistance = 0.25, restSpeed = 20;
  constexpr double minimumSpeed = 30;  // otherwise the last few points would take seconds
  auto edge = limits.clamp(offset), end = limits.clamp(target);
  bool isAtRest = true;
  for (auto axis : axes) {
    auto &position = offset.*axis, &speed = velocity.*axis;
    CGFloat beyond = position - edge.*axis;
    if (beyond && edge.*axis == end.*axis && target.*axis != end.*axis) {
      CGFloat pull = speed + spring * beyond, remaining = std::exp(-spring * seconds);
      position = edge.*axis + (beyond + pull * seconds) * remaining;
      speed = (speed - spring * pull * seconds) * remaining;
    } else {
      CGFloat remaining = target.*axis - position;
      CGFloat step = std::max(std::abs(remaining) * (1 - std::exp(-seconds / timeConstant)), minimumSpeed * seconds);
      position = step < std::abs(remaining) ? position + std::copysign(step, remaining) : target.*axis;
      speed = (target.*axis - position) / timeConstant;
    }
    isAtRest &= std::abs(position - end.*axis) < restDistance && std::abs(speed) < restSpeed;
  }
  if (isAtRest) offset = end;
  return !isAtRest;
}
