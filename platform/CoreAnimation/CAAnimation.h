// How a layer gets from one look to the next. The layer has its final values from the start; only what shows moves.
#pragma once
#include "platform/CoreAnimation/CAMediaTimingFunction.h"

class CAAnimation;
class CALayer;

double CACurrentMediaTime();  // in seconds, by the run loop's clock

// What an animation shows before it begins and after it has ended, unless it is removed then.
inline constexpr char kCAFillModeRemoved[] = "removed";
inline constexpr char kCAFillModeForwards[] = "forwards";
inline constexpr char kCAFillModeBackwards[] = "backwards";
inline constexpr char kCAFillModeBoth[] = "both";

// The end is always told, on a later turn of the run loop: also when the animation is replaced or removed, or its layer
// goes.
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

  PROPERTY(double, duration, setDuration)    // 0 is the transaction's
  PROPERTY(double, beginTime, setBeginTime)  // 0 is at once
  PROPERTY(double, repeatCount, setRepeatCount)
  PROPERTY(bool, autoreverses, setAutoreverses)
  PROPERTY(String, fillMode, setFillMode, Copy)
  PROPERTY(bool, removedOnCompletion, setRemovedOnCompletion)
  PROPERTY(Ref<CAMediaTimingFunction>, timingFunction, setTimingFunction)
  PROPERTY(Weak<CAAnimationDelegate>, delegate, setDelegate)

  // Where it stands so many seconds after its begin.
  struct State {
    double progress;  // from 0 to 1, a spring's also beyond
    bool isShown, hasEnded;
  };
  State stateAt(double seconds) const;
  virtual void beginOnLayer(const CALayer&) {}
  // Puts its values of that moment into the layer that shows.
  virtual void applyToLayerProgress(CALayer&, double) const {}

  void notifyStart();
  void notifyStop(bool finished);
  std::function<void(bool finished)> completion;  // after the delegate
};
