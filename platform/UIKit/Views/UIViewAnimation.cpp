#include "platform/UIKit/Views/UIViewAnimation.h"

#include <algorithm>
#include <cmath>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Values.h"

IMPLEMENT(UIViewAnimation)

static std::vector<Ref<UIViewAnimation>>& openBlocks() {
  static auto& open = *new std::vector<Ref<UIViewAnimation>>;
  return open;
}

Ref<UIViewAnimation> UIViewAnimation::beginBlock() {
  openBlocks().push_back(make<UIViewAnimation>());
  ++CALayer::openAnimationBlocks_;
  return openBlocks().back();
}
Ref<UIViewAnimation> UIViewAnimation::innermostBlock() { return openBlocks().empty() ? nullptr : openBlocks().back(); }
void UIViewAnimation::commitBlock() {
  if (openBlocks().empty()) return assertionFailure("no animation block is open");
  auto block = openBlocks().back();
  openBlocks().pop_back();
  --CALayer::openAnimationBlocks_;
  NSRunLoop::mainRunLoop()->performInModesBlock(arrayOf(NSRunLoopCommonModes),
                                                [block] { block->animationDidStop(true); });
}

Ref<CAMediaTimingFunction> UIViewAnimation::timingFunctionFor(UIViewAnimationCurve curve) {
  static constexpr const char* names[] = {kCAMediaTimingFunctionEaseInEaseOut, kCAMediaTimingFunctionEaseIn,
                                          kCAMediaTimingFunctionEaseOut, kCAMediaTimingFunctionLinear};
  return CAMediaTimingFunction::functionWithName(names[curve & 3]);
}

void UIViewAnimation::addAnimation(const Ref<CAAnimation>& animation) {
  animation->setDuration(duration);
  animation->setTimingFunction(timing);
  animation->setRepeatCount(repeatCount);
  animation->setAutoreverses(autoreverses);
  if (delay > 0) {
    animation->setBeginTime(CACurrentMediaTime() + delay);
    animation->setFillMode(kCAFillModeBackwards);
  }
  animation->completion = [block = Ref<UIViewAnimation>(this)](bool finished) { block->animationDidStop(finished); };
  ++runningCount_;
}
void UIViewAnimation::animationDidStop(bool finished) {
  areAllFinished_ &= finished;
  if (--runningCount_ == 0)
    if (auto callback = std::exchange(completion, nullptr)) callback(areAllFinished_);
}

// ---- functions of UIView

static bool animationsEnabled = true;
bool UIView::areAnimationsEnabled() { return animationsEnabled; }
void UIView::setAnimationsEnabled(bool on) { animationsEnabled = on; }
void UIView::performWithoutAnimation(Changes changes) {
  struct DisabledAnimations {
    bool wereEnabled = std::exchange(animationsEnabled, false);
    ~DisabledAnimations() { animationsEnabled = wereEnabled; }
  } disabled;
  changes();
}

Ref<CAAnimation> UIView::actionForLayerForKey(const Ref<CALayer>& layer, Key key) {
  static constexpr std::string_view animatable[] = {"bounds",  "position",        "affineTransform",
                                                    "opacity", "backgroundColor", "contentsCenter"};
  auto block = UIViewAnimation::innermostBlock();
  if (!animationsEnabled || !block || block->duration <= 0) return {};
  if (std::find(std::begin(animatable), std::end(animatable), key) == std::end(animatable)) return {};
  if (block->keyframeRecorder) {
    block->keyframeRecorder->recordChange(layer, key);
    return {};
  }
  auto animation = layer->animationFromShownValue(key);
  block->addAnimation(animation);
  return animation;
}

// Runs `changes` in a new animation block, which is closed even if they throw.
static void runAnimationBlock(double duration, double delay, uint64_t options, const Ref<CAMediaTimingFunction>& timing,
                              const std::function<void()>& changes, const std::function<void(bool)>& completion) {
  auto outer = UIViewAnimation::innermostBlock();
  auto block = UIViewAnimation::beginBlock();
  struct End {
    ~End() { UIViewAnimation::commitBlock(); }
  } end;
  bool inherits = outer && !(options & UIViewAnimationOptionOverrideInheritedDuration);
  block->duration = inherits ? outer->duration : duration;
  block->delay = delay;
  block->timing = outer && !(options & UIViewAnimationOptionOverrideInheritedCurve) ? outer->timing : timing;
  block->repeatCount = options & UIViewAnimationOptionRepeat ? HUGE_VAL : 0;
  block->autoreverses = options & UIViewAnimationOptionAutoreverse;
  block->completion = completion;
  if (changes) changes();
}

void UIView::animateWithDurationAnimations(double duration, Changes animations) {
  animateWithDurationDelayOptionsAnimationsCompletion(duration, 0, 0, animations, nullptr);
}
void UIView::animateWithDurationAnimationsCompletion(double duration, Changes animations, Completion completion) {
  animateWithDurationDelayOptionsAnimationsCompletion(duration, 0, 0, animations, completion);
}
void UIView::animateWithDurationDelayOptionsAnimationsCompletion(double duration, double delay, uint64_t options,
                                                                 Changes animations, Completion completion) {
  auto timing = UIViewAnimation::timingFunctionFor(UIViewAnimationCurve(options >> 16 & 3));
  runAnimationBlock(duration, delay, options, timing, animations, completion);
}
void UIView::animateWithDurationDelayUsingSpringWithDampingInitialSpringVelocityOptionsAnimationsCompletion(
    double duration, double delay, double damping, double velocity, uint64_t options, Changes animations,
    Completion completion) {
  auto spring = make<SpringTiming>();
  spring->initWithDampingVelocityDuration(damping, velocity, duration);
  runAnimationBlock(duration, delay, options, spring, animations, completion);
}

void UIView::beginAnimationsContext(const String& name, const Object& context) {
  auto block = UIViewAnimation::beginBlock();
  block->completion = [block = block.get(), name, context](bool finished) {
    auto delegate = block->delegate.get();
    if (delegate && block->didStop) send(*delegate, block->didStop, {name, box(finished), context});
  };
}
void UIView::commitAnimations() { UIViewAnimation::commitBlock(); }

static void changeOpenBlock(const std::function<void(UIViewAnimation&)>& change) {
  if (auto block = UIViewAnimation::innermostBlock()) return change(*block);
  assertionFailure("no animation block is open");
}
void UIView::setAnimationDuration(double duration) {
  changeOpenBlock([&](auto& block) { block.duration = duration; });
}
void UIView::setAnimationDelegate(const Object& delegate) {
  changeOpenBlock([&](auto& block) { block.delegate = delegate; });
}
void UIView::setAnimationDidStopSelector(Selector selector) {
  changeOpenBlock([&](auto& block) { block.didStop = selector; });
}
