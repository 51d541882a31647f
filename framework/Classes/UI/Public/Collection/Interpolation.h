// Interpolates between two numbers, frames, sizes or points: a fraction of 0 gives the first one, 1 the second one.
// Frames, sizes and points are rounded to whole points.
#pragma once
#include <cmath>

#include "platform/Graphics/CGGeometry.h"

inline CGFloat interpolate(CGFloat from, CGFloat to, double fraction) { return from + (to - from) * fraction; }

inline CGRect CGRectInterpolate(CGRect from, CGRect to, double fraction) {
  return CGRectIntegral(
      {{interpolate(from.origin.x, to.origin.x, fraction), interpolate(from.origin.y, to.origin.y, fraction)},
       {interpolate(from.size.width, to.size.width, fraction),
        interpolate(from.size.height, to.size.height, fraction)}});
}
inline CGSize CGSizeInterpolate(CGSize from, CGSize to, double fraction) {
  return {std::ceil(float(interpolate(from.width, to.width, fraction))),
          std::ceil(float(interpolate(from.height, to.height, fraction)))};
}
inline CGPoint CGPointInterpolate(CGPoint from, CGPoint to, double fraction) {
  return {std::ceil(float(interpolate(from.x, to.x, fraction))), std::ceil(float(interpolate(from.y, to.y, fraction)))};
}
