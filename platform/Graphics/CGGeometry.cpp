#include "platform/Graphics/CGGeometry.h"

#include <algorithm>
#include <cmath>

static CGRect rectBetween(CGFloat left, CGFloat top, CGFloat right, CGFloat bottom) {
  return {{left, top}, {right - left, bottom - top}};
}

bool CGRectContainsPoint(CGRect r, CGPoint p) {
  return p.x >= r.origin.x && p.y >= r.origin.y && p.x < CGRectGetMaxX(r) && p.y < CGRectGetMaxY(r);
}
bool CGRectIntersectsRect(CGRect a, CGRect b) { return !CGRectIsEmpty(CGRectIntersection(a, b)); }
CGRect CGRectIntersection(CGRect a, CGRect b) {
  auto r = rectBetween(std::max(a.origin.x, b.origin.x), std::max(a.origin.y, b.origin.y),
                       std::min(CGRectGetMaxX(a), CGRectGetMaxX(b)), std::min(CGRectGetMaxY(a), CGRectGetMaxY(b)));
  return r.size.width < 0 || r.size.height < 0 ? CGRect() : r;
}
CGRect CGRectUnion(CGRect a, CGRect b) {
  if (CGRectIsEmpty(a)) return b;
  if (CGRectIsEmpty(b)) return a;
  return rectBetween(std::min(a.origin.x, b.origin.x), std::min(a.origin.y, b.origin.y),
                     std::max(CGRectGetMaxX(a), CGRectGetMaxX(b)), std::max(CGRectGetMaxY(a), CGRectGetMaxY(b)));
}
CGRect CGRectInset(CGRect r, CGFloat dx, CGFloat dy) { return UIEdgeInsetsInsetRect(r, {dy, dx, dy, dx}); }
CGRect CGRectOffset(CGRect r, CGFloat dx, CGFloat dy) { return {{r.origin.x + dx, r.origin.y + dy}, r.size}; }
CGRect CGRectIntegral(CGRect r) {
  return rectBetween(std::floor(r.origin.x), std::floor(r.origin.y), std::ceil(CGRectGetMaxX(r)),
                     std::ceil(CGRectGetMaxY(r)));
}
CGRect UIEdgeInsetsInsetRect(CGRect r, UIEdgeInsets i) {
  return {{r.origin.x + i.left, r.origin.y + i.top},
          {r.size.width - i.left - i.right, r.size.height - i.top - i.bottom}};
}

CGAffineTransform CGAffineTransformMakeTranslation(CGFloat tx, CGFloat ty) { return {1, 0, 0, 1, tx, ty}; }
CGAffineTransform CGAffineTransformMakeScale(CGFloat sx, CGFloat sy) { return {sx, 0, 0, sy, 0, 0}; }
CGAffineTransform CGAffineTransformMakeRotation(CGFloat angle) {
  CGFloat sine = std::sin(angle), cosine = std::cos(angle);
  return {cosine, sine, -sine, cosine, 0, 0};
}
CGAffineTransform CGAffineTransformConcat(CGAffineTransform s, CGAffineTransform t) {
  return {s.a * t.a + s.b * t.c, s.a * t.b + s.b * t.d,          s.c * t.a + s.d * t.c,
          s.c * t.b + s.d * t.d, s.tx * t.a + s.ty * t.c + t.tx, s.tx * t.b + s.ty * t.d + t.ty};
}
CGAffineTransform CGAffineTransformInvert(CGAffineTransform t) {
  CGFloat area = t.a * t.d - t.b * t.c;
  if (area == 0) return t;
  return {t.d / area,
          -t.b / area,
          -t.c / area,
          t.a / area,
          (t.c * t.ty - t.d * t.tx) / area,
          (t.b * t.tx - t.a * t.ty) / area};
}
CGAffineTransform CGAffineTransformTranslate(CGAffineTransform t, CGFloat tx, CGFloat ty) {
  return CGAffineTransformConcat(CGAffineTransformMakeTranslation(tx, ty), t);
}
CGAffineTransform CGAffineTransformScale(CGAffineTransform t, CGFloat sx, CGFloat sy) {
  return CGAffineTransformConcat(CGAffineTransformMakeScale(sx, sy), t);
}
CGAffineTransform CGAffineTransformRotate(CGAffineTransform t, CGFloat angle) {
  return CGAffineTransformConcat(CGAffineTransformMakeRotation(angle), t);
}

CGPoint CGPointApplyAffineTransform(CGPoint p, CGAffineTransform t) {
  return {t.a * p.x + t.c * p.y + t.tx, t.b * p.x + t.d * p.y + t.ty};
}
CGRect CGRectApplyAffineTransform(CGRect r, CGAffineTransform t) {
  CGFloat right = CGRectGetMaxX(r), bottom = CGRectGetMaxY(r);
  CGPoint corners[] = {r.origin, {right, r.origin.y}, {right, bottom}, {r.origin.x, bottom}};
  for (auto& c : corners) c = CGPointApplyAffineTransform(c, t);
  auto [leftmost, rightmost] = std::minmax_element(corners, corners + 4, [](auto& a, auto& b) { return a.x < b.x; });
  auto [topmost, bottommost] = std::minmax_element(corners, corners + 4, [](auto& a, auto& b) { return a.y < b.y; });
  return rectBetween(leftmost->x, topmost->y, rightmost->x, bottommost->y);
}
