/*
 * Computes the value that an animated property has at a given progress, and writes it to a layer.
 * applyToLayerProgress() reads the property's final value from the model layer and passes it to
 * valueAtProgress(), where the subclasses choose the two values to blend. valueBetween() then
 * tries one kind of value after the other until an interpolation accepts both ends. The same
 * function measures the distance between values, from which paced keyframes get their times.
 */
#include "platform/CoreAnimation/CAPropertyAnimation.h"

#include <algorithm>
#include <cmath>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/Runtime/Values/Values.h"

IMPLEMENT(CAPropertyAnimation)
IMPLEMENT(CABasicAnimation)
IMPLEMENT(CAKeyframeAnimation)

// ---- interpolation

static double interpolate(double from, double to, double progress) { return from + (to - from) * progress; }

// Interpolates structures that consist of doubles only, and measures the distance between both values.
template <class T>
static bool interpolateStructure(const Object& a, const Object& b, double progress, Object& result, double& distance) {
  T from, to;
  if (!Boxed<T>::unbox(a, from) || !Boxed<T>::unbox(b, to)) return false;
  auto f = reinterpret_cast<double*>(&from), t = reinterpret_cast<double*>(&to);
  double squares = 0;
  for (size_t i = 0; i < sizeof(T) / sizeof(double); ++i) {
    // The distance has to be summed before `f[i]` is overwritten with the result. From (0, 0) to
    // (3, 4) it is 5.
    squares += (t[i] - f[i]) * (t[i] - f[i]);
    f[i] = interpolate(f[i], t[i], progress);
  }
  distance = std::sqrt(squares);
  result = box(from);
  return true;
}

namespace {
// A transform, split into rotation, scale, slant and translation, which are interpolated separately. Interpolating the
// matrix itself would shrink a layer to a point halfway through a rotation by 180°.
struct TransformParts {
  double angle, scaleX, scaleY, slant, tx, ty;
  explicit TransformParts(const CGAffineTransform& t) : tx(t.tx), ty(t.ty) {
    scaleX = std::hypot(t.a, t.b);
    angle = std::atan2(t.b, t.a);
    // The determinant is scaleX * scaleY, so a mirrored transform gets a negative scaleY. With a
    // scaleX of 0, the length of the second column vector replaces the quotient, and a determinant
    // of 0 means no slant; both avoid a division by zero.
    double determinant = t.a * t.d - t.b * t.c;
    scaleY = scaleX ? determinant / scaleX : std::hypot(t.c, t.d);
    slant = determinant ? (t.a * t.c + t.b * t.d) / determinant : 0;
  }
  CGAffineTransform toTransform() const {
    double sine = std::sin(angle), cosine = std::cos(angle);
    double x = slant * scaleY, y = scaleY;
    return {cosine * scaleX, sine * scaleX, cosine * x - sine * y, sine * x + cosine * y, tx, ty};
  }
};
}  // namespace
static bool interpolateTransforms(const Object& a, const Object& b, double progress, Object& result) {
  CGAffineTransform from, to;
  if (!Boxed<CGAffineTransform>::unbox(a, from) || !Boxed<CGAffineTransform>::unbox(b, to)) return false;
  TransformParts f(from), t(to);
  // Takes the shorter way round: from 170° to -170° the difference of -340° becomes a turn of 20°.
  double turn = std::remainder(t.angle - f.angle, 2 * M_PI);
  f.angle += turn * progress;
  for (auto part : {&TransformParts::scaleX, &TransformParts::scaleY, &TransformParts::slant, &TransformParts::tx,
                    &TransformParts::ty})
    f.*part = interpolate(f.*part, t.*part, progress);
  result = box(f.toTransform());
  return true;
}
static bool interpolateColors(const Object& a, const Object& b, double progress, Object& result) {
  auto from = as<CGColor>(a), to = as<CGColor>(b);
  CGFloat f[4], t[4];
  auto components = [](const CGColorRef& c, CGFloat* rgba) {
    return UIColor::colorWithCGColor(c)->getRedGreenBlueAlpha(&rgba[0], &rgba[1], &rgba[2], &rgba[3]);
  };
  if (!from && !to) return false;
  if (from && !components(from, f)) return false;
  if (to && !components(to, t)) return false;
  if (!from || !to) {  // a missing colour counts as a transparent copy of the other one, so that it fades in or out
    std::copy(from ? f : t, (from ? f : t) + 3, from ? t : f);
    (from ? t : f)[3] = 0;
  }
  // Progress beyond 0 to 1, as from a spring, would otherwise give components outside the valid
  // range.
  for (int i = 0; i < 4; ++i) f[i] = std::clamp(interpolate(f[i], t[i], progress), 0.0, 1.0);
  result = make<CGColor>(f[0], f[1], f[2], f[3]);
  return true;
}

static Object valueBetween(const Object& from, const Object& to, double progress, double* length = nullptr) {
  Object result;
  // Stays 1 for transforms, colours and values that can't be interpolated, so each such step
  // counts the same in paced keyframes.
  double distance = 1;
  double f, t;
  if (is<NSNumber>(from) && is<NSNumber>(to) && unboxDouble(from, f) && unboxDouble(to, t)) {
    distance = std::abs(t - f);
    result = box(interpolate(f, t, progress));
  } else if (!interpolateStructure<CGPoint>(from, to, progress, result, distance) &&
             !interpolateStructure<CGSize>(from, to, progress, result, distance) &&
             !interpolateStructure<CGRect>(from, to, progress, result, distance) &&
             !interpolateTransforms(from, to, progress, result) && !interpolateColors(from, to, progress, result)) {
    // Values of other or differing kinds can't be blended, so the change happens at once at the
    // end.
    result = progress < 1 ? from : to;
  }
  if (length) *length = distance;
  return result;
}

// ---- the animations

void CAPropertyAnimation::applyToLayerProgress(CALayer& layer, double progress) const {
  if (!keyPath_) return;
  // `layer` may be a presentation layer that already holds an animated value, so the final value
  // comes from its model.
  auto final = layer.modelLayer()->valueForKeyPath(keyPath_);
  layer.setValueForKeyPath(valueAtProgress(final, progress), keyPath_);
}
Object CAPropertyAnimation::valueAtProgress(const Object& final, double) const { return final; }

Object CABasicAnimation::valueAtProgress(const Object& final, double progress) const {
  // A missing end is replaced by the property's final value: with only `fromValue_` set, the
  // animation leads from there to the final value.
  return valueBetween(fromValue_ ? fromValue_ : final, toValue_ ? toValue_ : final, progress);
}

std::vector<double> CAKeyframeAnimation::keyframeTimes() const {
  // Needs at least one value, or the subtraction would wrap around. valueAtProgress() handles
  // shorter lists before calling this.
  size_t steps = values_->count() - 1;
  std::vector<double> times(steps + 1);
  bool paced = calculationMode_ && calculationMode_->isEqualToString(kCAAnimationPaced);
  if (keyTimes_ && keyTimes_->count() == steps + 1 && !paced) {
    for (size_t i = 0; i <= steps; ++i) times[i] = unboxed<double>(keyTimes_[i]);
    return times;
  }
  for (size_t i = 0; i < steps; ++i) {
    double length = 1;
    // Only the length matters here. The paced values 0, 10 and 40 have lengths of 10 and 30, which
    // lead to the times 0, 0.25 and 1.
    if (paced) valueBetween(values_[i], values_[i + 1], 0, &length);
    times[i + 1] = times[i] + length;
  }
  // The last time is divided last, so it remains the divisor for all others. If all paced values
  // are equal, the times stay 0.
  if (times.back() > 0)
    for (auto& t : times) t /= times.back();
  return times;
}
Object CAKeyframeAnimation::valueAtProgress(const Object& final, double progress) const {
  if (!values_ || !values_->count()) return final;
  if (values_->count() == 1) return values_[0];
  auto keyTimes = keyframeTimes();
  // Finds the first keyframe later than `progress`, which requires ascending times. The two times
  // around `progress` therefore differ, and the division below is never by zero. With the times 0,
  // 0.25 and 1, a progress of 0.4375 lies a quarter of the way from the second value to the third.
  size_t next = size_t(std::upper_bound(keyTimes.begin(), keyTimes.end(), progress) - keyTimes.begin());
  if (next == 0) return values_[0];
  // From the last time on, the last value holds, even if the progress overshoots 1.
  if (next == keyTimes.size()) return values_->lastObject();
  if (calculationMode_ && calculationMode_->isEqualToString(kCAAnimationDiscrete)) return values_[next - 1];
  return valueBetween(values_[next - 1], values_[next],
                      (progress - keyTimes[next - 1]) / (keyTimes[next] - keyTimes[next - 1]));
}
