#include "platform/CoreAnimation/Animator.h"

#include <algorithm>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/Runtime/Values/Values.h"

IMPLEMENT(Animator)

Animator& Animator::shared() {
  static auto& animator = *new Ref<Animator>(make<Animator>());
  return *animator;
}

void Animator::addLayer(CALayer& layer) {
  auto& animator = shared();
  if (std::find(animator.layers_.begin(), animator.layers_.end(), &layer) == animator.layers_.end())
    animator.layers_.push_back(&layer);
  if (animator.timer_) return;
  constexpr double frame = 1 / 60.0;
  animator.timer_ =
      NSTimer::timerWithTimeIntervalTargetSelectorUserInfoRepeats(frame, &animator, "tick:", nullptr, true);
  NSRunLoop::mainRunLoop()->addTimerForMode(animator.timer_, NSRunLoopCommonModes);
}
void Animator::removeLayer(CALayer& layer) {
  auto& animator = shared();
  std::erase(animator.layers_, &layer);
  if (!animator.layers_.empty() || !animator.timer_) return;
  animator.timer_->invalidate();
  animator.timer_ = nullptr;
}

void Animator::notifyStopLater(const Ref<CAAnimation>& animation) {
  NSRunLoop::mainRunLoop()->performInModesBlock(arrayOf(NSRunLoopCommonModes),
                                                [animation] { animation->notifyStop(false); });
}

void Animator::stopAllAnimations() {
  for (auto l : std::vector(shared().layers_)) l->removeAllAnimations();
}

void Animator::updatePresentations() {
  double now = CACurrentMediaTime();
  for (auto l : shared().layers_) l->updatePresentationLayer(now);
}

void Animator::tick(const Ref<NSTimer>&) {
  double now = CACurrentMediaTime();
  // The animations that have ended (true) or started (false) in this frame. Their delegates are notified after the
  // loop, because they may change the layers.
  std::vector<std::pair<Ref<CAAnimation>, bool>> notifications;
  for (auto l : std::vector(layers_)) {
    bool moves = l->updatePresentationLayer(now);
    for (size_t i = 0; i < l->animations_.size(); ++i) {
      auto& r = l->animations_[i];
      if (!r.hasStarted && (r.hasStarted = now >= r.beginTime)) notifications.emplace_back(r.animation, false);
      if (r.hasEnded || !(r.hasEnded = r.animation->stateAt(now - r.beginTime).hasEnded)) continue;
      notifications.emplace_back(r.animation, true);
      if (r.animation->removedOnCompletion()) l->stopAnimation(i--);
    }
    if (!moves) removeLayer(*l);
  }
  for (auto& [animation, ended] : notifications) ended ? animation->notifyStop(true) : animation->notifyStart();
}
