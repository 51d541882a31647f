// Animations of one property of a layer, found by its name.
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

// From one value to another; one that isn't given is the layer's own.
class CABasicAnimation : public CAPropertyAnimation {
  OBJECT(CABasicAnimation, CAPropertyAnimation)
  PROPERTY(Object, fromValue, setFromValue)
  PROPERTY(Object, toValue, setToValue)
  Object valueAtProgress(const Object& final, double progress) const override;
};

inline constexpr char kCAAnimationLinear[] = "linear";
inline constexpr char kCAAnimationDiscrete[] = "discrete";
inline constexpr char kCAAnimationPaced[] = "paced";  // at one speed, whatever the steps' lengths

class CAKeyframeAnimation : public CAPropertyAnimation {
  OBJECT(CAKeyframeAnimation, CAPropertyAnimation)
  PROPERTY(Array, values, setValues, Copy)
  PROPERTY(Array, keyTimes, setKeyTimes, Copy)  // from 0 to 1; evenly spread without them
  PROPERTY(String, calculationMode, setCalculationMode, Copy)
  Object valueAtProgress(const Object& final, double progress) const override;

 private:
  std::vector<double> times() const;
};
