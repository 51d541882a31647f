// What an affine transform does, read from its six numbers, and small sums with points and angles.
#pragma once
#include "platform/Graphics/CGGeometry.h"

inline CGPoint CGPointOffset(CGPoint point, CGFloat dx, CGFloat dy) { return {point.x + dx, point.y + dy}; }

inline CGFloat QWCGAffineTransformGetScaleX(CGAffineTransform t) { return t.a; }
inline CGFloat QWCGAffineTransformGetScaleY(CGAffineTransform t) { return t.d; }
inline CGFloat QWCGAffineTransformGetShearX(CGAffineTransform t) { return t.b; }
inline CGFloat QWCGAffineTransformGetShearY(CGAffineTransform t) { return t.c; }
inline CGFloat QWCGAffineTransformGetTranslateX(CGAffineTransform t) { return t.tx; }
inline CGFloat QWCGAffineTransformGetTranslateY(CGAffineTransform t) { return t.ty; }

// 1 for a turn, -1 for a turn with a mirror, 0 for anything else; the identity is no turn.
int CGAffineTransformGetFlip(CGAffineTransform transform);
// The lengths that the two axes have after the transform.
CGFloat QWCGAffineTransformGetScaleX0(CGAffineTransform transform);
CGFloat QWCGAffineTransformGetScaleY0(CGAffineTransform transform);
CGFloat QWCGAffineTransformGetRotation(CGAffineTransform transform);  // in radians, against the turn

// Each number on its way from one transform to the other; a ratio beyond 0 to 1 goes on beyond them.
CGAffineTransform QWCGAffineTransformInterpolate(CGAffineTransform from, CGAffineTransform to, CGFloat ratio);

double QWUnitConvertDegreesToRadians(double degrees);
