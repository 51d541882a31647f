// Views that change as a whole, and animations in steps.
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

// ---- steps

void UIViewSteps::runStep(double from, double to, const std::function<void()>& changes) {
  struct Step {
    double &at, before;
    ~Step() { at = before; }
  } begin{stepStart_, stepStart_}, end{stepEnd_, stepEnd_};
  stepStart_ = from;
  stepEnd_ = to;
  if (changes) changes();
  endStep();
}
void UIViewSteps::willChange(const Ref<CALayer>& layer, std::string_view key) {
  auto found = std::find_if(tracks_.begin(), tracks_.end(), [&](auto& w) { return w.layer == layer && w.key == key; });
  if (found == tracks_.end())
    found = tracks_.insert(found, {layer, std::string(key), {0}, {layer->presentationLayer()->valueForKey(key)}});
  if (std::exchange(found->changes, true)) return;
  if (found->times.back() < stepStart_) found->add(stepStart_, found->values.back());
}
void UIViewSteps::endStep() {
  for (auto& w : tracks_)
    if (std::exchange(w.changes, false)) w.add(stepEnd_, w.layer->valueForKey(w.key));
}
void UIViewSteps::addAnimationsTo(UIViewAnimation& block) {
  endStep();
  for (auto& w : tracks_) {
    if (w.times.back() < 1) w.add(1, w.values.back());
    auto animation = make<CAKeyframeAnimation>(String(w.key));
    animation->setValues(make<NSArray>(w.values));
    std::vector<Object> times;
    for (auto at : w.times) times.push_back(box(at));
    animation->setKeyTimes(make<NSArray>(std::move(times)));
    block.addAnimation(animation);
    w.layer->addAnimationForKey(animation, w.key);
  }
}

void UIView::animateKeyframesWithDurationDelayOptionsAnimationsCompletion(double duration, double delay,
                                                                          uint64_t options, Changes animations,
                                                                          Completion completion) {
  animateWithDurationDelayOptionsAnimationsCompletion(
      duration, delay, options,
      [&] {
        auto block = UIViewAnimation::innermostBlock();
        UIViewSteps steps;
        block->steps = &steps;
        struct End {
          ~End() { block.steps = nullptr; }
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
  if (!block || !block->steps) return assertionFailure("steps are added inside an animation of steps");
  block->steps->runStep(std::clamp(start, 0.0, 1.0), std::clamp(start + duration, 0.0, 1.0), animations);
}
