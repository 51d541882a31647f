// One animation block of views. For the sources of views only.
#pragma once
#include "platform/CoreAnimation/CAPropertyAnimation.h"
#include "platform/UIKit/Views/UIView.h"

// What the steps of one animation make of each property: all of them lie on one way.
class UIViewSteps {
 public:
  void run(double from, double to, const std::function<void()>& changes);  // from 0 to 1, as parts of the whole
  void willChange(const Ref<CALayer>& layer, std::string_view key);
  void addTo(class UIViewAnimation& block);

 private:
  struct Way {
    Ref<CALayer> layer;
    std::string key;
    std::vector<double> times;
    std::vector<Object> values;
    bool changes = false;  // in the step that runs

    void add(double time, const Object& value) { times.push_back(time), values.push_back(value); }
  };
  void endStep();

  double from_ = 0, to_ = 1;
  std::vector<Way> ways_;
};

class UIViewAnimation : public NSObject {
  OBJECT(UIViewAnimation, NSObject)
  static Ref<UIViewAnimation> begin();
  static Ref<UIViewAnimation> innermost();  // empty when no block is open
  static void commit();

  double duration = 0.2, delay = 0, repeatCount = 0;
  bool autoreverses = false;
  Ref<CAMediaTimingFunction> timing = timingOf(UIViewAnimationCurveEaseInOut);
  static Ref<CAMediaTimingFunction> timingOf(UIViewAnimationCurve curve);
  std::function<void(bool finished)> completion;
  Weak<NSObject> delegate;  // of the older form
  Selector didStop;
  UIViewSteps* steps = nullptr;  // while it is made of some

  void add(const Ref<CAAnimation>& animation);

 private:
  void stopped(bool finished);

  int open_ = 1;  // the block itself, and each animation
  bool finished_ = true;
};
