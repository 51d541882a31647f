// The pace of an animation: maps the elapsed part of its duration to its progress.
#pragma once
#include "platform/Runtime/Runtime.h"

inline constexpr char kCAMediaTimingFunctionLinear[] = "linear";
inline constexpr char kCAMediaTimingFunctionEaseIn[] = "easeIn";
inline constexpr char kCAMediaTimingFunctionEaseOut[] = "easeOut";
inline constexpr char kCAMediaTimingFunctionEaseInEaseOut[] = "easeInEaseOut";
inline constexpr char kCAMediaTimingFunctionDefault[] = "default";

class CAMediaTimingFunction : public NSObject {
  OBJECT(CAMediaTimingFunction, NSObject)
  // A Bézier curve from (0, 0) to (1, 1) with the control points (x1, y1) and (x2, y2).
  void init(double x1, double y1, double x2, double y2);
  static Ref<CAMediaTimingFunction> functionWithName(Key name);
  static Ref<CAMediaTimingFunction> functionWithControlPoints(double x1, double y1, double x2, double y2) {
    return make<CAMediaTimingFunction>(x1, y1, x2, y2);
  }

  virtual double progressAt(double part) const;

 private:
  double x1_ = 0, y1_ = 0, x2_ = 1, y2_ = 1;
};

// The pace of a spring. With a damping of 1, it doesn't overshoot unless it starts very fast. A velocity of 1 starts it
// at the speed that would cover the whole distance in one second.
class SpringTiming : public CAMediaTimingFunction {
  OBJECT(SpringTiming, CAMediaTimingFunction)
  void initWithDampingVelocityDuration(double damping, double velocity, double duration);
  double progressAt(double part) const override;

 private:
  double damping_ = 1, velocity_ = 0;
};
