// An animation block of views. Internal to this folder.
#pragma once
#include "platform/CoreAnimation/CAPropertyAnimation.h"
#include "platform/UIKit/Views/UIView.h"

// Records the property values that each step of an animation sets, and creates one animation for each property from
// them.
class KeyframeRecorder {
 public:
  // `from` and `to` are parts of the total duration, from 0 to 1.
  void recordStep(double from, double to, const std::function<void()>& changes);
  void recordChange(const Ref<CALayer>& layer, std::string_view key);
  void addAnimationsTo(class UIViewAnimation& block);

 private:
  struct PropertyTrack {
    Ref<CALayer> layer;
    std::string key;
    std::vector<double> times;
    std::vector<Object> values;
    bool changes = false;  // in the step that is being recorded

    void add(double time, const Object& value) { times.push_back(time), values.push_back(value); }
  };
  void endStep();

  double stepStart_ = 0, stepEnd_ = 1;
  std::vector<PropertyTrack> tracks_;
};

class UIViewAnimation : public NSObject {
  OBJECT(UIViewAnimation, NSObject)
  static Ref<UIViewAnimation> beginBlock();
  static Ref<UIViewAnimation> innermostBlock();  // null if no block is open
  static void commitBlock();

  double duration = 0.2, delay = 0, repeatCount = 0;
  bool autoreverses = false;
  Ref<CAMediaTimingFunction> timing = timingFunctionFor(UIViewAnimationCurveEaseInOut);
  static Ref<CAMediaTimingFunction> timingFunctionFor(UIViewAnimationCurve curve);
  std::function<void(bool finished)> completion;
  Weak<NSObject> delegate;  // only for `beginAnimationsContext`
  Selector didStop;
  KeyframeRecorder* keyframeRecorder = nullptr;  // only while the steps of an animation are being recorded

  void addAnimation(const Ref<CAAnimation>& animation);

 private:
  void animationDidStop(bool finished);

  int runningCount_ = 1;  // the running animations, plus 1 until the block itself has ended
  bool areAllFinished_ = true;
};
