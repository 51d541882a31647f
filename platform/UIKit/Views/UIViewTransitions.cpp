// Transitions of whole views, and animations in steps.
#include <algorithm>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/CoreAnimation/CATransition.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Views/UIViewAnimation.h"

// ---- transitions

static constexpr struct {
  UIViewAnimationOptions option;
  const char *type, *subtype;
} transitions[] = {{UIViewAnimationOptionTransitionFlipFromLeft, kCATransitionFlip, kCATransitionFromLeft},
                   {UIViewAnimationOptionTransitionFlipFromRight, kCATransitionFlip, kCATransitionFromRight},
                   {UIViewAnimationOptionTransitionCurlUp, kCATransitionReveal, kCATransitionFromBottom},
                   {UIViewAnimationOptionTransitionCurlDown, kCATransitionMoveIn, kCATransitionFromTop},
                   {UIViewAnimationOptionTransitionCrossDissolve, kCATransitionFade, nullptr},
                   {UIViewAnimationOptionTransitionFlipFromTop, kCATransitionFlip, kCATransitionFromTop},
                   {UIViewAnimationOptionTransitionFlipFromBottom, kCATransitionFlip, kCATransitionFromBottom}};

static Ref<CATransition> transitionFor(uint64_t options) {
  constexpr uint64_t field = 15 << 20;
  for (auto& t : transitions)
    if ((options & field) == t.option) {
      auto transition = make<CATransition>();
      transition->setType(t.type);
      if (t.subtype) transition->setSubtype(t.subtype);
      return transition;
    }
  return {};
}

void UIView::transitionWithViewDurationOptionsAnimationsCompletion(const Ref<UIView>& view, double duration,
                                                                   uint64_t options, Changes animations,
                                                                   Completion completion) {
  animateWithDurationDelayOptionsAnimationsCompletion(
      duration, 0, options,
      [&] {
        auto transition = view && areAnimationsEnabled() && duration > 0 ? transitionFor(options) : nullptr;
        if (transition) {
          UIViewAnimation::innermostBlock()->addAnimation(transition);
          view->layer()->addAnimationForKey(transition, kCATransition);
        }
        if (animations) animations();
      },
      completion);
}

// ---- animations in steps

void KeyframeRecorder::recordStep(double from, double to, const std::function<void()>& changes) {
  struct Step {
    double &value, previous;
    ~Step() { value = previous; }
  } begin{stepStart_, stepStart_}, end{stepEnd_, stepEnd_};
  stepStart_ = from;
  stepEnd_ = to;
  if (changes) changes();
  endStep();
}
void KeyframeRecorder::recordChange(const Ref<CALayer>& layer, std::string_view key) {
  auto track = std::find_if(tracks_.begin(), tracks_.end(),
                            [&](auto& track) { return track.layer == layer && track.key == key; });
  if (track == tracks_.end())
    track = tracks_.insert(track, {layer, std::string(key), {0}, {layer->presentationLayer()->valueForKey(key)}});
  if (std::exchange(track->changes, true)) return;
  if (track->times.back() < stepStart_) track->add(stepStart_, track->values.back());
}
void KeyframeRecorder::endStep() {
  for (auto& track : tracks_)
    if (std::exchange(track.changes, false)) track.add(stepEnd_, track.layer->valueForKey(track.key));
}
void KeyframeRecorder::addAnimationsTo(UIViewAnimation& block) {
  endStep();
  for (auto& track : tracks_) {
    if (track.times.back() < 1) track.add(1, track.values.back());
    auto animation = make<CAKeyframeAnimation>(String(track.key));
    animation->setValues(make<NSArray>(track.values));
    std::vector<Object> times;
    for (auto time : track.times) times.push_back(box(time));
    animation->setKeyTimes(make<NSArray>(std::move(times)));
    block.addAnimation(animation);
    track.layer->addAnimationForKey(animation, track.key);
  }
}

void UIView::animateKeyframesWithDurationDelayOptionsAnimationsCompletion(double duration, double delay,
                                                                          uint64_t options, Changes animations,
                                                                          Completion completion) {
  animateWithDurationDelayOptionsAnimationsCompletion(
      duration, delay, options,
      [&] {
        auto block = UIViewAnimation::innermostBlock();
        KeyframeRecorder steps;
        block->keyframeRecorder = &steps;
        struct End {
          ~End() { block.keyframeRecorder = nullptr; }
          UIViewAnimation& block;
        } end{*block};
        if (animations) animations();
        steps.addAnimationsTo(*block);
      },
      completion);
}
void UIView::addKeyframeWithRelativeStartTimeRelativeDurationAnimations(double start, double duration,
                                                                        Changes animations) {
  auto block = UIViewAnimation::innermostBlock();
  if (!block || !block->keyframeRecorder)
    return assertionFailure("keyframes can only be added inside a keyframe animation");
  block->keyframeRecorder->recordStep(std::clamp(start, 0.0, 1.0), std::clamp(start + duration, 0.0, 1.0), animations);
}
