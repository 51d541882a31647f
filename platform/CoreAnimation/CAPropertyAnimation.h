// Animations of a single property of a layer, which is given by its key path.
#pragma once
#include "platform/CoreAnimation/CAAnimation.h"
#include "platform/Runtime/Values/NSArray.h"

class CAPropertyAnimation : public CAAnimation {
  OBJECT(CAPropertyAnimation, CAAnimation)
  void init() override {}
  void init(const String& keyPath) { setKeyPath(keyPath); }
  PROPERTY(String, keyPath, setKeyPath, Copy)

  void applyToLayerProgress(CALayer& layer, double progress) const override;
  virtual Object valueAtProgress(const Object& final, double progress) const;
};

// Animates a property from one value to another. If one of the two isn't set, the property's own value is used.
class CABasicAnimation : public CAPropertyAnimation {
  OBJECT(CABasicAnimation, CAPropertyAnimation)
  PROPERTY(Object, fromValue, setFromValue)
  PROPERTY(Object, toValue, setToValue)
  Object valueAtProgress(const Object& final, double progress) const override;
};

inline constexpr char kCAAnimationLinear[] = "linear";
inline constexpr char kCAAnimationDiscrete[] = "discrete";
inline constexpr char kCAAnimationPaced[] = "paced";  // at constant speed, whatever the distances between the values

class CAKeyframeAnimation : public CAPropertyAnimation {
  OBJECT(CAKeyframeAnimation, CAPropertyAnimation)
  PROPERTY(Array, values, setValues, Copy)
  PROPERTY(Array, keyTimes, setKeyTimes, Copy)  // from 0 to 1, one for each value; evenly spread if not set
  PROPERTY(String, calculationMode, setCalculationMode, Copy)
  Object valueAtProgress(const Object& final, double progress) const override;

 private:
  std::vector<double> keyframeTimes() const;
};
