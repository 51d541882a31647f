#include "framework/Classes/Foundation/Public/Helpers/Looks/QWCGAffineTransform.h"

#include <cmath>

int CGAffineTransformGetFlip(CGAffineTransform t) {
  bool a = t.a >= 0, b = t.b >= 0, c = t.c >= 0, d = t.d >= 0;
  if (a == d && b != c) return 1;
  if (a != d && b == c) return -1;
  return 0;
}

static CGFloat vectorLength(CGFloat along, CGFloat across) {
  if (across == 0) return std::abs(along);
  if (along == 0) return std::abs(across);
  return std::hypot(float(along), float(across));
}
CGFloat QWCGAffineTransformGetScaleX0(CGAffineTransform t) { return vectorLength(t.a, t.b); }
CGFloat QWCGAffineTransformGetScaleY0(CGAffineTransform t) { return vectorLength(t.d, t.c); }
CGFloat QWCGAffineTransformGetRotation(CGAffineTransform t) {
  int flip = CGAffineTransformGetFlip(t);
  if (!flip) return 0;
  CGFloat sx = QWCGAffineTransformGetScaleX0(t), sy = QWCGAffineTransformGetScaleY0(t) * flip;
  return std::atan2(t.c / sy - t.b / sx, t.d / sy + t.a / sx);
}

CGAffineTransform QWCGAffineTransformInterpolate(CGAffineTransform from, CGAffineTransform to, CGFloat ratio) {
  if (from == to) return from;
  auto between = [&](CGFloat a, CGFloat b) { return a + (b - a) * ratio; };
  return {between(from.a, to.a), between(from.b, to.b),   between(from.c, to.c),
          between(from.d, to.d), between(from.tx, to.tx), between(from.ty, to.ty)};
}

double QWUnitConvertDegreesToRadians(double degrees) {
  return degrees * 0.01745329238474369;  // a single-precision value of pi / 180, as it was used for bearings that are
                                         // already stored
}
