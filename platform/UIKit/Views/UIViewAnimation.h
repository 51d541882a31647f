// One animation block of views. For the sources of views only.
#pragma once
#include "platform/CoreAnimation/CAPropertyAnimation.h"
#include "platform/UIKit/Views/UIView.h"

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

  void add(const Ref<CAAnimation>& animation);

 private:
  void stopped(bool finished);

  int open_ = 1;  // the block itself, and each animation
  bool finished_ = true;
};
