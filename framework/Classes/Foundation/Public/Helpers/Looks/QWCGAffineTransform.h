// Reads scale, rotation and other properties from an affine transform, and calculates with points and angles.
#pragma once
#include "platform/Graphics/CGGeometry.h"

inline CGPoint CGPointOffset(CGPoint point, CGFloat dx, CGFloat dy) { return {point.x + dx, point.y + dy}; }

inline CGFloat QWCGAffineTransformGetScaleX(CGAffineTransform t) { return t.a; }
inline CGFloat QWCGAffineTransformGetScaleY(CGAffineTransform t) { return t.d; }
inline CGFloat QWCGAffineTransformGetShearX(CGAffineTransform t) { return t.b; }
inline CGFloat QWCGAffineTransformGetShearY(CGAffineTransform t) { return t.c; }
inline CGFloat QWCGAffineTransformGetTranslateX(CGAffineTransform t) { return t.tx; }
inline CGFloat QWCGAffineTransformGetTranslateY(CGAffineTransform t) { return t.ty; }

// Returns 1 for a rotation, -1 for a reflection, which may be combined with a rotation, and 0 for the identity and for
// (-1, 0, 0, -1). Scaling by positive factors doesn't change the result.
int CGAffineTransformGetFlip(CGAffineTransform transform);
// The length of a unit vector along the x or y axis after the transform.
CGFloat QWCGAffineTransformGetScaleX0(CGAffineTransform transform);
CGFloat QWCGAffineTransformGetScaleY0(CGAffineTransform transform);
// Returns the rotation in radians, with the opposite sign of CGAffineTransformRotate().
CGFloat QWCGAffineTransformGetRotation(CGAffineTransform transform);

// Interpolates each number of the transform linearly. A ratio below 0 or above 1 extrapolates.
CGAffineTransform QWCGAffineTransformInterpolate(CGAffineTransform from, CGAffineTransform to, CGFloat ratio);

double QWUnitConvertDegreesToRadians(double degrees);
