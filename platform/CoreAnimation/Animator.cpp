#include "platform/CoreAnimation/Animator.h"

#include <algorithm>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/Runtime/Values/Values.h"

IMPLEMENT(Animator)

Animator& Animator::shared() {
  static auto& animator = *new Ref<Animator>(make<Animator>());
  return *animator;
}

void Animator::add(CALayer& layer) {
  auto& all = shared();
  if (std::find(all.layers_.begin(), all.layers_.end(), &layer) == all.layers_.end()) all.layers_.push_back(&layer);
  if (all.timer_) return;
  constexpr double frame = 1 / 60.0;
  all.timer_ = NSTimer::timerWithTimeIntervalTargetSelectorUserInfoRepeats(frame, &all, "tick:", nullptr, true);
  NSRunLoop::mainRunLoop()->addTimerForMode(all.timer_, NSRunLoopCommonModes);
}
void Animator::remove(CALayer& layer) {
  auto& all = shared();
  std::erase(all.layers_, &layer);
  if (!all.layers_.empty() || !all.timer_) return;
  all.timer_->invalidate();
  all.timer_ = nullptr;
}

void Animator::tellStopLater(const Ref<CAAnimation>& animation) {
  NSRunLoop::mainRunLoop()->performInModesBlock(arrayOf(NSRunLoopCommonModes),
                                                [animation] { animation->tellStop(false); });
}

void Animator::stopAll() {
  for (auto l : std::vector(shared().layers_)) l->removeAllAnimations();
}

void Animator::showFrame() {
  double now = CACurrentMediaTime();
  for (auto l : shared().layers_) l->showAt(now);
}

void Animator::tick(const Ref<NSTimer>&) {
  double now = CACurrentMediaTime();
  std::vector<std::pair<Ref<CAAnimation>, bool>> told;  // whether it has ended
  for (auto l : std::vector(layers_)) {
    bool moves = l->showAt(now);
    for (size_t i = 0; i < l->running_.size(); ++i) {
      auto& r = l->running_[i];
      if (!r.begun && (r.begun = now >= r.begin)) told.emplace_back(r.animation, false);
      if (r.over || !(r.over = r.animation->momentAt(now - r.begin).over)) continue;
      told.emplace_back(r.animation, true);
      if (r.animation->removedOnCompletion()) l->stopAnimation(i--);
    }
    if (!moves) remove(*l);
  }
  for (auto& [animation, ended] : told) ended ? animation->tellStop(true) : animation->tellStart();
}
