// Points, sizes, rectangles, insets and affine transforms. Lengths are in points, and y grows downwards.
#pragma once
#include "platform/Runtime/Boxing.h"

using CGFloat = double;

struct CGPoint {
  CGFloat x = 0, y = 0;
  friend bool operator==(const CGPoint&, const CGPoint&) = default;
};
struct CGSize {
  CGFloat width = 0, height = 0;
  friend bool operator==(const CGSize&, const CGSize&) = default;
};
struct CGRect {
  CGPoint origin;
  CGSize size;
  friend bool operator==(const CGRect&, const CGRect&) = default;
};
struct UIEdgeInsets {
  CGFloat top = 0, left = 0, bottom = 0, right = 0;
  friend bool operator==(const UIEdgeInsets&, const UIEdgeInsets&) = default;
};
// x' = a x + c y + tx, y' = b x + d y + ty
struct CGAffineTransform {
  CGFloat a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;
  friend bool operator==(const CGAffineTransform&, const CGAffineTransform&) = default;
};

STRUCTURE(CGPoint, "{CGPoint=dd}")
STRUCTURE(CGSize, "{CGSize=dd}")
STRUCTURE(CGRect, "{CGRect={CGPoint=dd}{CGSize=dd}}")
STRUCTURE(UIEdgeInsets, "{UIEdgeInsets=dddd}")
STRUCTURE(CGAffineTransform, "{CGAffineTransform=dddddd}")

inline CGPoint CGPointMake(CGFloat x, CGFloat y) { return {x, y}; }
inline CGSize CGSizeMake(CGFloat width, CGFloat height) { return {width, height}; }
inline CGRect CGRectMake(CGFloat x, CGFloat y, CGFloat width, CGFloat height) { return {{x, y}, {width, height}}; }

inline CGFloat CGRectGetMinX(CGRect r) { return r.origin.x; }
inline CGFloat CGRectGetMinY(CGRect r) { return r.origin.y; }
inline CGFloat CGRectGetMidX(CGRect r) { return r.origin.x + r.size.width / 2; }
inline CGFloat CGRectGetMidY(CGRect r) { return r.origin.y + r.size.height / 2; }
inline CGFloat CGRectGetMaxX(CGRect r) { return r.origin.x + r.size.width; }
inline CGFloat CGRectGetMaxY(CGRect r) { return r.origin.y + r.size.height; }
inline bool CGRectIsEmpty(CGRect r) { return r.size.width <= 0 || r.size.height <= 0; }
bool CGRectContainsPoint(CGRect rect, CGPoint point);
bool CGRectIntersectsRect(CGRect a, CGRect b);
CGRect CGRectIntersection(CGRect a, CGRect b);  // empty if they don't intersect
CGRect CGRectUnion(CGRect a, CGRect b);
CGRect CGRectInset(CGRect rect, CGFloat dx, CGFloat dy);
CGRect CGRectOffset(CGRect rect, CGFloat dx, CGFloat dy);
CGRect CGRectIntegral(CGRect rect);
CGRect UIEdgeInsetsInsetRect(CGRect rect, UIEdgeInsets insets);

CGAffineTransform CGAffineTransformMakeTranslation(CGFloat tx, CGFloat ty);
CGAffineTransform CGAffineTransformMakeScale(CGFloat sx, CGFloat sy);
CGAffineTransform CGAffineTransformMakeRotation(CGFloat angle);
CGAffineTransform CGAffineTransformConcat(CGAffineTransform first, CGAffineTransform second);
// Returns `transform` itself if it has no inverse.
CGAffineTransform CGAffineTransformInvert(CGAffineTransform transform);
// The translation, scale or rotation is applied to points before `transform`.
CGAffineTransform CGAffineTransformTranslate(CGAffineTransform transform, CGFloat tx, CGFloat ty);
CGAffineTransform CGAffineTransformScale(CGAffineTransform transform, CGFloat sx, CGFloat sy);
CGAffineTransform CGAffineTransformRotate(CGAffineTransform transform, CGFloat angle);

CGPoint CGPointApplyAffineTransform(CGPoint point, CGAffineTransform transform);
// Returns the smallest upright rectangle that contains the transformed one.
CGRect CGRectApplyAffineTransform(CGRect rect, CGAffineTransform transform);
