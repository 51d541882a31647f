// Interpolates between two or more values, which are spread evenly over the duration.
#pragma once
#include "framework/Classes/Animation/Public/QWAnimation.h"
#include "platform/Runtime/Values/Values.h"

enum QWAnimationInterpolationType : int32_t {
  QWAnimationInterpolationTypeNone,
  QWAnimationInterpolationTypeNumber,
  QWAnimationInterpolationTypeAffineTransform,
  QWAnimationInterpolationTypePoint,
  QWAnimationInterpolationTypeRect,
  QWAnimationInterpolationTypeSize
};

class QWAnimationInterpolator : public QWAnimation {
  OBJECT(QWAnimationInterpolator, QWAnimation)
  ACCESSORS(Array, values, setValues)  // at least two, all of the same type from the list above
  READONLY(QWAnimationInterpolationType, interpolationType)

  Object interpolateFromToWithRatio(const Object& from, const Object& to, double ratio) const;
  void updateUsingRatio(double ratio) override;

 private:
  Array values_;
  QWAnimationInterpolationType interpolationType_ = QWAnimationInterpolationTypeNone;
};

// Animates a property of an object by setting it to each interpolated value. The object isn't retained.
class QWAnimationPropertyInterpolator : public QWAnimationInterpolator {
  OBJECT(QWAnimationPropertyInterpolator, QWAnimationInterpolator)
  void init(const Object& object, const String& keyPath);
  static Ref<QWAnimationPropertyInterpolator> animationWithObjectKeyPath(const Object& object, const String& keyPath) {
    return make<QWAnimationPropertyInterpolator>(object, keyPath);
  }
};
