// One animation block of views. For the sources of views only.
#pragma once
#include "platform/CoreAnimation/CAPropertyAnimation.h"
#include "platform/UIKit/Views/UIView.h"

// What the steps of one animation make of each property: all of them lie on one way.
class UIViewSteps {
 public:
  void runStep(double from, double to, const std::function<void()>& changes);  // from 0 to 1, as parts of the whole
  void willChange(const Ref<CALayer>& layer, std::string_view key);
  void addAnimationsTo(class UIViewAnimation& block);

 private:
  struct PropertyTrack {
    Ref<CALayer> layer;
    std::string key;
    std::vector<double> times;
    std::vector<Object> values;
    bool changes = false;  // in the step that runs

    void add(double time, const Object& value) { times.push_back(time), values.push_back(value); }
  };
  void endStep();

  double stepStart_ = 0, stepEnd_ = 1;
  std::vector<PropertyTrack> tracks_;
};

class UIViewAnimation : public NSObject {
  OBJECT(UIViewAnimation, NSObject)
  static Ref<UIViewAnimation> beginBlock();
  static Ref<UIViewAnimation> innermostBlock();  // empty when no block is open
  static void commitBlock();

  double duration = 0.2, delay = 0, repeatCount = 0;
  bool autoreverses = false;
  Ref<CAMediaTimingFunction> timing = timingFunctionFor(UIViewAnimationCurveEaseInOut);
  static Ref<CAMediaTimingFunction> timingFunctionFor(UIViewAnimationCurve curve);
  std::function<void(bool finished)> completion;
  Weak<NSObject> delegate;  // of the older form
  Selector didStop;
  UIViewSteps* steps = nullptr;  // while it is made of some

  void addAnimation(const Ref<CAAnimation>& animation);

 private:
  void animationDidStop(bool finished);

  int unfinished_ = 1;  // the block itself, and each animation
  bool finished_ = true;
};
