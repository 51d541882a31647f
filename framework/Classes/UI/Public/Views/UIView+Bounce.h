// Moves a view to another position and lets it swing around that position before it stops. The view's size doesn't
// change during the animation. If no animation is possible, for example without a window, the view moves immediately.
#pragma once
#include "framework/Classes/Animation/Public/QWAnimation.h"
#include "platform/UIKit/Views/UIView.h"

struct Bounce {
  CGRect from, to;
  double duration;
  int64_t numberOfBounce = 10;  // half swings; odd numbers are rounded down
  int64_t numberOfSteps = -1;   // a negative number stands for 60 steps a second
  double damping = 9;
};
// Returns the animation, which can be stopped, or null if the view was moved immediately. `completion` isn't called if
// the animation is stopped.
Ref<QWAnimation> animateWithBounce(const Ref<UIView>& view, const Bounce& bounce,
                                   const std::function<void(CGRect)>& update = nullptr,
                                   const std::function<void(bool)>& completion = nullptr);

// Returns the frame for each step of the animation, as boxed values.
Array bouncesValuesWithStartFrameEndFrameNumberOfBounceNumberOfStepsDamping(CGRect start, CGRect end, int64_t bounces,
                                                                            int64_t steps, double damping);
