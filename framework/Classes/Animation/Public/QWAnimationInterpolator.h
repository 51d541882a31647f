// Goes through a list of values, which stand at equal distances over the time.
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
  ACCESSORS(Array, values, setValues)  // two or more, all of one of the types above
  READONLY(QWAnimationInterpolationType, interpolationType)

  Object interpolateFromToWithRatio(const Object& from, const Object& to, double ratio) const;
  void updateUsingRatio(double ratio) override;

 private:
  Array values_;
  QWAnimationInterpolationType interpolationType_ = QWAnimationInterpolationTypeNone;
};

// Writes each value to a property. It doesn't keep the object.
class QWAnimationPropertyInterpolator : public QWAnimationInterpolator {
  OBJECT(QWAnimationPropertyInterpolator, QWAnimationInterpolator)
  void init(const Object& object, const String& keyPath);
  static Ref<QWAnimationPropertyInterpolator> animationWithObjectKeyPath(const Object& object, const String& keyPath) {
    return make<QWAnimationPropertyInterpolator>(object, keyPath);
  }
};
