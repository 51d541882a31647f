/*
 * Turns the elapsed part of an animation into its progress, by a Bézier curve or a damped spring.
 * The init methods limit and store the parameters, and progressAt() depends on nothing else, so it
 * can be called for times in any order. Progress may leave the range from 0 to 1 on the way,
 * because springs overshoot and y1 and y2 aren't limited.
 */
#include "platform/CoreAnimation/CAMediaTimingFunction.h"

#include <algorithm>
#include <cmath>

#include "platform/Runtime/Log.h"

IMPLEMENT(CAMediaTimingFunction)
IMPLEMENT(SpringTiming)

void CAMediaTimingFunction::init(double x1, double y1, double x2, double y2) {
  x1_ = std::clamp(x1, 0.0, 1.0), x2_ = std::clamp(x2, 0.0, 1.0);  // otherwise time could run backwards
  y1_ = y1, y2_ = y2;
}

Ref<CAMediaTimingFunction> CAMediaTimingFunction::functionWithName(Key name) {
  static constexpr struct {
    const char* name;
    double x1, y1, x2, y2;
  } functions[] = {{kCAMediaTimingFunctionLinear, 0, 0, 1, 1},
                   {kCAMediaTimingFunctionEaseIn, 0.42, 0, 1, 1},
                   {kCAMediaTimingFunctionEaseOut, 0, 0, 0.58, 1},
                   {kCAMediaTimingFunctionEaseInEaseOut, 0.42, 0, 0.58, 1},
                   {kCAMediaTimingFunctionDefault, 0.25, 0.1, 0.25, 1}};
  for (auto& function : functions)
    if (name == function.name) return functionWithControlPoints(function.x1, function.y1, function.x2, function.y2);
  assertionFailure("there is no timing function " + std::string(name));
  return {};
}

static double bezier(double first, double second, double t) {
  return ((1 - 3 * second + 3 * first) * t + 3 * second - 6 * first) * t * t + 3 * first * t;
}
double CAMediaTimingFunction::progressAt(double part) const {
  if (x1_ == y1_ && x2_ == y2_) return part;
  // Bisection needs an x that never falls along the curve, which the limits in init() ensure.
  double low = 0, high = 1;
  for (int i = 0; i < 32; ++i) {  // finds the point of the curve whose x is `part`
    double middle = (low + high) / 2;
    (bezier(x1_, x2_, middle) < part ? low : high) = middle;
  }
  return bezier(y1_, y2_, high);
}

void SpringTiming::initWithDampingVelocityDuration(double damping, double velocity, double duration) {
  damping_ = std::clamp(damping, 0.01, 1.0);
  // progressAt() counts time in durations, so a velocity of 4 over 0.5 seconds becomes 2.
  velocity_ = velocity * duration;
}
// `t` is the elapsed part of the duration. The stiffness is chosen so that about a thousandth of the distance is left
// at the end.
double SpringTiming::progressAt(double t) const {
  if (t >= 1) return 1;
  // The formula for weaker damping would divide by a frequency of 0 here.
  if (damping_ == 1) {
    constexpr double frequency = 9.23;
    return 1 - std::exp(-frequency * t) * (1 + (frequency - velocity_) * t);
  }
  // A damping of 0.5 gives a decay of about 6.9 and a frequency of about 12 radians per duration.
  double decay = std::log(1000), frequency = decay / damping_ * std::sqrt(1 - damping_ * damping_);
  return 1 -
         std::exp(-decay * t) * (std::cos(frequency * t) + (decay - velocity_) / frequency * std::sin(frequency * t));
}
