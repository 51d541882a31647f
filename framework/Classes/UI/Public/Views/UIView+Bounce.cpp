#include <cmath>
#include <numbers>

#include "framework/Classes/Animation/Public/QWAnimationInterpolator.h"
#include "framework/Classes/Animation/Public/QWAnimationManager.h"
#include "framework/Classes/UI/Public/Views/UIView+Bounce.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/UIKit/Views/UIWindow.h"

Array bouncesValuesWithStartFrameEndFrameNumberOfBounceNumberOfStepsDamping(CGRect start, CGRect end, int64_t bounces,
                                                                            int64_t steps, double damping) {
  auto dx = start.origin.x - end.origin.x, dy = start.origin.y - end.origin.y;
  // The fraction of the distance that remains at the end if `damping` is 2. Higher values leave less.
  float remaining = start == end ? 0.1f : 0.1f / float(std::hypot(dx, dy));
  double decay = -std::abs(std::log2(remaining) / float(steps));
  double angle = double(bounces / 2) * 2 * std::numbers::pi / double(steps);
  std::vector<Object> frames;
  for (int64_t i = 0; i < steps; ++i) {
    double displacement = std::pow(damping, decay * double(i)) * std::cos(angle * double(i));
    frames.push_back(box(CGRect{{dx * displacement + end.origin.x, dy * displacement + end.origin.y}, start.size}));
  }
  return make<NSArray>(std::move(frames));
}

// The animation manager that all bouncing views share. It only exists while a view bounces.
namespace {
struct SharedManager {
  static Ref<QWAnimationManager> acquire(const Ref<UIScreen>& screen) {
    if (!count++) {
      shared() = make<QWAnimationManager>();
      shared()->registerInScreen(screen);
    }
    return shared();
  }
  static void release() {
    if (--count) return;
    shared()->unregisterFromScreen();
    shared() = nullptr;
  }

 private:
  static Ref<QWAnimationManager>& shared() {
    static auto& manager = *new Ref<QWAnimationManager>;
    return manager;
  }
  static inline int count = 0;
};
}  // namespace

Ref<QWAnimation> animateWithBounce(const Ref<UIView>& view, const Bounce& bounce,
                                   const std::function<void(CGRect)>& update,
                                   const std::function<void(bool)>& completion) {
  auto steps = bounce.numberOfSteps < 0 ? int64_t(bounce.duration * 60) : bounce.numberOfSteps;
  bool canMove = bounce.from == bounce.to || bounce.from.origin != bounce.to.origin;
  if (steps < 2 || bounce.duration <= 0 || !canMove || !view->window()) {
    view->setFrame(bounce.to);
    if (update) update(view->frame());
    if (completion) DispatchQueue::mainQueue()->async([=] { completion(true); });
    return {};
  }
  auto animation = make<QWAnimationInterpolator>();
  animation->setDuration(bounce.duration);
  animation->setValues(bouncesValuesWithStartFrameEndFrameNumberOfBounceNumberOfStepsDamping(
      bounce.from, bounce.to, bounce.numberOfBounce, steps, bounce.damping));
  animation->setUpdateBlock([=](auto&, const Object& frame) {
    view->setFrame(unboxed<CGRect>(frame));
    if (update) update(view->frame());
  });
  animation->setEventBlock([=](auto& animation, QWAnimationEvent event) {
    if (event != QWAnimationEventDidEnd && event != QWAnimationEventDidStop) return;
    animation->setEventBlock(nullptr);  // the animation may be stopped again later
    if (event == QWAnimationEventDidEnd && completion) completion(true);
    SharedManager::release();
  });
  animation->startInManager(SharedManager::acquire(view->window()->screen()));
  return animation;
}
