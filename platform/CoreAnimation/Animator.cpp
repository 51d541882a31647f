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
  auto& all = shared();
  if (std::find(all.layers_.begin(), all.layers_.end(), &layer) == all.layers_.end()) all.layers_.push_back(&layer);
  if (all.timer_) return;
  constexpr double frame = 1 / 60.0;
  all.timer_ = NSTimer::timerWithTimeIntervalTargetSelectorUserInfoRepeats(frame, &all, "tick:", nullptr, true);
  NSRunLoop::mainRunLoop()->addTimerForMode(all.timer_, NSRunLoopCommonModes);
}
void Animator::removeLayer(CALayer& layer) {
  auto& all = shared();
  std::erase(all.layers_, &layer);
  if (!all.layers_.empty() || !all.timer_) return;
  all.timer_->invalidate();
  all.timer_ = nullptr;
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
  for (auto l : shared().layers_) l->updatePresentation(now);
}

void Animator::tick(const Ref<NSTimer>&) {
  double now = CACurrentMediaTime();
  std::vector<std::pair<Ref<CAAnimation>, bool>> told;  // whether it has ended
  for (auto l : std::vector(layers_)) {
    bool moves = l->updatePresentation(now);
    for (size_t i = 0; i < l->animations_.size(); ++i) {
      auto& r = l->animations_[i];
      if (!r.hasStarted && (r.hasStarted = now >= r.beginTime)) told.emplace_back(r.animation, false);
      if (r.hasEnded || !(r.hasEnded = r.animation->stateAt(now - r.beginTime).hasEnded)) continue;
      told.emplace_back(r.animation, true);
      if (r.animation->removedOnCompletion()) l->stopAnimation(i--);
    }
    if (!moves) removeLayer(*l);
  }
  for (auto& [animation, ended] : told) ended ? animation->notifyStop(true) : animation->notifyStart();
}
