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
  float left = start == end ? 0.1f : 0.1f / float(std::hypot(dx, dy));  // of the way, with a damping of 2
  double decay = -std::abs(std::log2(left) / float(steps));
  double turn = double(bounces / 2) * 2 * std::numbers::pi / double(steps);
  std::vector<Object> frames;
  for (int64_t i = 0; i < steps; ++i) {
    double part = std::pow(damping, decay * double(i)) * std::cos(turn * double(i));
    frames.push_back(box(CGRect{{dx * part + end.origin.x, dy * part + end.origin.y}, start.size}));
  }
  return make<NSArray>(std::move(frames));
}

// One manager moves all that bounces, for as long as anything does.
namespace {
struct Manager {
  static Ref<QWAnimationManager> take(const Ref<UIScreen>& screen) {
    if (!count++) {
      shared() = make<QWAnimationManager>();
      shared()->registerInScreen(screen);
    }
    return shared();
  }
  static void giveBack() {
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
  bool hasWay = bounce.from == bounce.to || bounce.from.origin != bounce.to.origin;
  if (steps < 2 || bounce.duration <= 0 || !hasWay || !view->window()) {
    view->setFrame(bounce.to);
    if (update) update(view->frame());
    if (completion) DispatchQueue::mainQueue()->async([=] { completion(true); });
    return {};
  }
  auto swing = make<QWAnimationInterpolator>();
  swing->setDuration(bounce.duration);
  swing->setValues(bouncesValuesWithStartFrameEndFrameNumberOfBounceNumberOfStepsDamping(
      bounce.from, bounce.to, bounce.numberOfBounce, steps, bounce.damping));
  swing->setUpdateBlock([=](auto&, const Object& frame) {
    view->setFrame(unboxed<CGRect>(frame));
    if (update) update(view->frame());
  });
  swing->setEventBlock([=](auto& swing, QWAnimationEvent event) {
    if (event != QWAnimationEventDidEnd && event != QWAnimationEventDidStop) return;
    swing->setEventBlock(nullptr);  // it may be stopped once more
    if (event == QWAnimationEventDidEnd && completion) completion(true);
    Manager::giveBack();
  });
  swing->startInManager(Manager::take(view->window()->screen()));
  return swing;
}
