/*
 * Maps the animation's ratio to a pair of neighbouring values, interpolates between them and gives
 * the result to the update block. setValues() derives the type from the first value, and this type
 * selects the function that unboxes, interpolates and boxes again. The property interpolator adds
 * only an update block that writes each value to a key path.
 */
#include "framework/Classes/Animation/Public/QWAnimationInterpolator.h"

#include <algorithm>
#include <cmath>

#include "framework/Classes/Foundation/Public/Helpers/Looks/QWCGAffineTransform.h"

IMPLEMENT(QWAnimationInterpolator)
IMPLEMENT(QWAnimationPropertyInterpolator)

// ---- types of values

static CGFloat interpolate(CGFloat from, CGFloat to, double ratio) { return from + (to - from) * ratio; }
// Used for numbers of each encoding, so they are calculated and boxed as float. From 10 to 20, a
// ratio of 0.25 gives 12.5.
static float interpolate(float from, float to, double ratio) { return from + (to - from) * float(ratio); }
static CGPoint interpolate(CGPoint from, CGPoint to, double ratio) {
  return {interpolate(from.x, to.x, ratio), interpolate(from.y, to.y, ratio)};
}
static CGSize interpolate(CGSize from, CGSize to, double ratio) {
  return {interpolate(from.width, to.width, ratio), interpolate(from.height, to.height, ratio)};
}
static CGRect interpolate(CGRect from, CGRect to, double ratio) {
  return {interpolate(from.origin, to.origin, ratio), interpolate(from.size, to.size, ratio)};
}
static CGAffineTransform interpolate(CGAffineTransform from, CGAffineTransform to, double ratio) {
  return QWCGAffineTransformInterpolate(from, to, ratio);
}
template <class T>
static Object interpolateBoxed(const Object& from, const Object& to, double ratio) {
  return box(interpolate(unboxed<T>(from), unboxed<T>(to), ratio));
}

// A type's number is its index in this table. A new type therefore needs an entry here and one in
// the enumeration, at the same position.
static constexpr struct {
  const char* encoding;  // null for numbers, which have several encodings
  Object (*interpolate)(const Object& from, const Object& to, double ratio);
} interpolators[] = {
    // in the order of QWAnimationInterpolationType
    {nullptr, nullptr},
    {nullptr, interpolateBoxed<float>},
    {Boxed<CGAffineTransform>::encoding, interpolateBoxed<CGAffineTransform>},
    {Boxed<CGPoint>::encoding, interpolateBoxed<CGPoint>},
    {Boxed<CGRect>::encoding, interpolateBoxed<CGRect>},
    {Boxed<CGSize>::encoding, interpolateBoxed<CGSize>},
};
static QWAnimationInterpolationType typeOf(const Object& value) {
  // Numbers come first because they are recognized by class; their table entry has no encoding to
  // compare.
  if (is<NSNumber>(value)) return QWAnimationInterpolationTypeNumber;
  auto boxed = as<NSValue>(value);
  for (size_t type = 0; boxed && type < std::size(interpolators); ++type)
    if (interpolators[type].encoding && Key(boxed->encoding()) == interpolators[type].encoding)
      return QWAnimationInterpolationType(type);
  // Reached by objects that aren't values and by values with an encoding that the table lacks.
  return QWAnimationInterpolationTypeNone;
}

// ---- the values

Array QWAnimationInterpolator::values() const { return values_; }
QWAnimationInterpolationType QWAnimationInterpolator::interpolationType() const { return interpolationType_; }

void QWAnimationInterpolator::setValues(Array values) {
  // Null is stored as an empty array, so the count can be read and the check below reports it.
  write<Retain>(values_, values ? values : arrayOf(), "values");
  if (values_->count() < 2) assertionFailure("Values must have 2 or more elements");
  auto first = values_->firstObject();
  for (auto& value : values_)
    if (&value->isa() != &first->isa()) assertionFailure("All items in values must be of the same class");
  interpolationType_ = typeOf(first);
  if (!interpolationType_) assertionFailure("The values type is not supported by QWAnimationInterpolator");
}

Object QWAnimationInterpolator::interpolateFromToWithRatio(const Object& from, const Object& to, double ratio) const {
  if (auto interpolate = interpolators[interpolationType_].interpolate) return interpolate(from, to, ratio);
  assertionFailure("Interpolation not supported for this type");
  return {};
}

void QWAnimationInterpolator::updateUsingRatio(double ratio) {
  // Checked again here because an animation can be started without setValues() having been called.
  if (!values_ || values_->count() < 2 || !interpolationType_)
    return assertionFailure("Interpolator has not been initialized correctly");
  auto last = values_->count() - 1;
  auto position = float(ratio * double(last));
  // For the values 0, 10 and 20, `last` is 2. A ratio of 0.75 gives position 1.5 and index 1. The
  // segment begins at 0.5, so its own ratio is (0.75 - 0.5) * 2 = 0.5, and the result is 15.
  // Clamping keeps the index valid if the ratio lies outside 0 to 1.
  auto index = size_t(std::clamp(std::floor(position), 0.0f, float(last)));
  auto value = values_[index];
  // At a ratio of 1 the last value is used as it is, since no other follows it.
  if (index < last) {
    double ratioInSegment = (ratio - double(float(index) / float(last))) * double(last);
    value = interpolateFromToWithRatio(value, values_[index + 1], ratioInSegment);
  }
  if (auto run = updateBlock()) run(this, value);
}

// ---- animating a property

void QWAnimationPropertyInterpolator::init(const Object& object, const String& keyPath) {
  // The weak reference avoids a cycle if the object owns its animation. Once the object is gone,
  // the remaining frames do nothing.
  setUpdateBlock([object = Weak<NSObject>(object), keyPath](auto&, const Object& value) {
    if (auto target = object.get()) target->setValueForKeyPath(value, keyPath);
  });
}
