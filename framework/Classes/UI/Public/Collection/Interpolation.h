// Geometry on the way from one place to another, on whole points.
#pragma once
#include <cmath>

#include "platform/Graphics/CGGeometry.h"

inline CGFloat interpolate(CGFloat from, CGFloat to, double part) { return from + (to - from) * part; }

inline CGRect CGRectInterpolate(CGRect from, CGRect to, double part) {
  return CGRectIntegral(
      {{interpolate(from.origin.x, to.origin.x, part), interpolate(from.origin.y, to.origin.y, part)},
       {interpolate(from.size.width, to.size.width, part), interpolate(from.size.height, to.size.height, part)}});
}
inline CGSize CGSizeInterpolate(CGSize from, CGSize to, double part) {
  return {std::ceil(float(interpolate(from.width, to.width, part))),
          std::ceil(float(interpolate(from.height, to.height, part)))};
}
inline CGPoint CGPointInterpolate(CGPoint from, CGPoint to, double part) {
  return {std::ceil(float(interpolate(from.x, to.x, part))), std::ceil(float(interpolate(from.y, to.y, part)))};
}
