#include "platform/CoreAnimation/CAPropertyAnimation.h"

#include <algorithm>
#include <cmath>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/Runtime/Values/Values.h"

IMPLEMENT(CAPropertyAnimation)
IMPLEMENT(CABasicAnimation)
IMPLEMENT(CAKeyframeAnimation)

// ---- values on the way

static double between(double from, double to, double progress) { return from + (to - from) * progress; }

// Structures of nothing but lengths.
template <class T>
static bool mix(const Object& a, const Object& b, double progress, Object& result, double& distance) {
  T from, to;
  if (!Boxed<T>::unbox(a, from) || !Boxed<T>::unbox(b, to)) return false;
  auto f = reinterpret_cast<double*>(&from), t = reinterpret_cast<double*>(&to);
  double squares = 0;
  for (size_t i = 0; i < sizeof(T) / sizeof(double); ++i) {
    squares += (t[i] - f[i]) * (t[i] - f[i]);
    f[i] = between(f[i], t[i], progress);
  }
  distance = std::sqrt(squares);
  result = box(from);
  return true;
}

// A turn, a slant and two scales: half a turn on the way is a quarter turn, not a point.
struct Parts {
  double angle, scaleX, scaleY, slant, tx, ty;
  explicit Parts(const CGAffineTransform& t) : tx(t.tx), ty(t.ty) {
    scaleX = std::hypot(t.a, t.b);
    angle = std::atan2(t.b, t.a);
    double determinant = t.a * t.d - t.b * t.c;
    scaleY = scaleX ? determinant / scaleX : std::hypot(t.c, t.d);
    slant = determinant ? (t.a * t.c + t.b * t.d) / determinant : 0;
  }
  CGAffineTransform joined() const {
    double sine = std::sin(angle), cosine = std::cos(angle);
    double x = slant * scaleY, y = scaleY;
    return {cosine * scaleX, sine * scaleX, cosine * x - sine * y, sine * x + cosine * y, tx, ty};
  }
};
static bool mixTransforms(const Object& a, const Object& b, double progress, Object& result) {
  CGAffineTransform from, to;
  if (!Boxed<CGAffineTransform>::unbox(a, from) || !Boxed<CGAffineTransform>::unbox(b, to)) return false;
  Parts f(from), t(to);
  double turn = std::remainder(t.angle - f.angle, 2 * M_PI);
  f.angle += turn * progress;
  for (auto part : {&Parts::scaleX, &Parts::scaleY, &Parts::slant, &Parts::tx, &Parts::ty})
    f.*part = between(f.*part, t.*part, progress);
  result = box(f.joined());
  return true;
}
static bool mixColors(const Object& a, const Object& b, double progress, Object& result) {
  auto from = as<CGColor>(a), to = as<CGColor>(b);
  CGFloat f[4], t[4];
  auto components = [](const CGColorRef& c, CGFloat* all) {
    return UIColor::colorWithCGColor(c)->getRedGreenBlueAlpha(&all[0], &all[1], &all[2], &all[3]);
  };
  if (!from && !to) return false;
  if (from && !components(from, f)) return false;
  if (to && !components(to, t)) return false;
  if (!from || !to) {  // none is the other one, transparent
    std::copy(from ? f : t, (from ? f : t) + 3, from ? t : f);
    (from ? t : f)[3] = 0;
  }
  for (int i = 0; i < 4; ++i) f[i] = std::clamp(between(f[i], t[i], progress), 0.0, 1.0);
  result = make<CGColor>(f[0], f[1], f[2], f[3]);
  return true;
}

static Object valueBetween(const Object& from, const Object& to, double progress, double* length = nullptr) {
  Object result;
  double distance = 1;
  double f, t;
  if (is<NSNumber>(from) && is<NSNumber>(to) && unboxDouble(from, f) && unboxDouble(to, t)) {
    distance = std::abs(t - f);
    result = box(between(f, t, progress));
  } else if (!mix<CGPoint>(from, to, progress, result, distance) &&
             !mix<CGSize>(from, to, progress, result, distance) && !mix<CGRect>(from, to, progress, result, distance) &&
             !mixTransforms(from, to, progress, result) && !mixColors(from, to, progress, result)) {
    result = progress < 1 ? from : to;
  }
  if (length) *length = distance;
  return result;
}

// ---- the animations

void CAPropertyAnimation::applyToLayerProgress(CALayer& layer, double progress) const {
  if (!keyPath_) return;
  auto final = layer.modelLayer()->valueForKeyPath(keyPath_);
  layer.setValueForKeyPath(valueAtProgress(final, progress), keyPath_);
}
Object CAPropertyAnimation::valueAtProgress(const Object& final, double) const { return final; }

Object CABasicAnimation::valueAtProgress(const Object& final, double progress) const {
  return valueBetween(fromValue_ ? fromValue_ : final, toValue_ ? toValue_ : final, progress);
}

std::vector<double> CAKeyframeAnimation::times() const {
  size_t steps = values_->count() - 1;
  std::vector<double> times(steps + 1);
  bool paced = calculationMode_ && calculationMode_->isEqualToString(kCAAnimationPaced);
  if (keyTimes_ && keyTimes_->count() == steps + 1 && !paced) {
    for (size_t i = 0; i <= steps; ++i) times[i] = unboxed<double>(keyTimes_[i]);
    return times;
  }
  for (size_t i = 0; i < steps; ++i) {
    double length = 1;
    if (paced) valueBetween(values_[i], values_[i + 1], 0, &length);
    times[i + 1] = times[i] + length;
  }
  if (times.back() > 0)
    for (auto& t : times) t /= times.back();
  return times;
}
Object CAKeyframeAnimation::valueAtProgress(const Object& final, double progress) const {
  if (!values_ || !values_->count()) return final;
  if (values_->count() == 1) return values_[0];
  auto at = times();
  size_t next = size_t(std::upper_bound(at.begin(), at.end(), progress) - at.begin());
  if (next == 0) return values_[0];
  if (next == at.size()) return values_->lastObject();
  if (calculationMode_ && calculationMode_->isEqualToString(kCAAnimationDiscrete)) return values_[next - 1];
  return valueBetween(values_[next - 1], values_[next], (progress - at[next - 1]) / (at[next] - at[next - 1]));
}
