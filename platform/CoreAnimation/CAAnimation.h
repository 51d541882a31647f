// An animation shows a gradual change of a layer. The layer's own properties have their final values from the start;
// only its presentation layer has the values in between.
#pragma once
#include "platform/CoreAnimation/CAMediaTimingFunction.h"

class CAAnimation;
class CALayer;

double CACurrentMediaTime();  // in seconds, by the run loop's clock

// Values of `fillMode`. "backwards" shows the first value even before the animation begins. "forwards" keeps showing
// the last one after its end, if `removedOnCompletion` is false.
inline constexpr char kCAFillModeRemoved[] = "removed";
inline constexpr char kCAFillModeForwards[] = "forwards";
inline constexpr char kCAFillModeBackwards[] = "backwards";
inline constexpr char kCAFillModeBoth[] = "both";

// The delegate is always notified when an animation ends. If the animation is replaced or removed before its end, or
// its layer is destroyed, this happens in a later pass of the run loop.
class CAAnimationDelegate {
 public:
  virtual void animationDidStart(const Ref<CAAnimation>&) {}
  virtual void animationDidStopFinished(const Ref<CAAnimation>&, bool) {}

 protected:
  ~CAAnimationDelegate() = default;
};

class CAAnimation : public NSObject {
  OBJECT(CAAnimation, NSObject)
  CAAnimation() { removedOnCompletion_ = true; }
  static Object animation(Class& receiver) { return receiver.create(); }
  OPERATION("animation", animation)

  PROPERTY(double, duration, setDuration)    // in seconds; 0 uses the duration of the current CATransaction
  PROPERTY(double, beginTime, setBeginTime)  // in media time; 0 begins immediately
  PROPERTY(double, repeatCount, setRepeatCount)
  PROPERTY(bool, autoreverses, setAutoreverses)
  PROPERTY(String, fillMode, setFillMode, Copy)
  PROPERTY(bool, removedOnCompletion, setRemovedOnCompletion)
  PROPERTY(Ref<CAMediaTimingFunction>, timingFunction, setTimingFunction)
  PROPERTY(Weak<CAAnimationDelegate>, delegate, setDelegate)

  // The state of an animation at a certain time, given in seconds since its start.
  struct State {
    double progress;  // from 0 to 1; a spring may overshoot
    bool isShown, hasEnded;
  };
  State stateAt(double seconds) const;
  virtual void beginOnLayer(const CALayer&) {}
  // Makes a presentation layer show the animation at this progress.
  virtual void applyToLayerProgress(CALayer&, double) const {}

  void notifyStart();
  void notifyStop(bool finished);
  std::function<void(bool finished)> completion;  // called after the delegate
};
