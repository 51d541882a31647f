// Moves a view to another place, past which it swings a few times. It keeps its size on the way. Where nothing can
// swing, as without a window, the view is in its new place at once.
#pragma once
#include "framework/Classes/Animation/Public/QWAnimation.h"
#include "platform/UIKit/Views/UIView.h"

struct Bounce {
  CGRect from, to;
  double duration;
  int64_t numberOfBounce = 10;  // half swings; an odd one counts as the even one below it
  int64_t numberOfSteps = -1;   // less than 0: sixty a second
  double damping = 9;
};
// Answers what moves it, which can be stopped, or nothing where it has arrived. A stopped one has no completion.
Ref<QWAnimation> animateWithBounce(const Ref<UIView>& view, const Bounce& bounce,
                                   const std::function<void(CGRect)>& update = nullptr,
                                   const std::function<void(bool)>& completion = nullptr);

// The frames on the way, as boxed values, one for each step.
Array bouncesValuesWithStartFrameEndFrameNumberOfBounceNumberOfStepsDamping(CGRect start, CGRect end, int64_t bounces,
                                                                            int64_t steps, double damping);
