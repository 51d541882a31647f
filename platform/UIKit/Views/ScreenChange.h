// Replaces a screen with another one. Each change is completed exactly once: at the end of its animation, or as soon as
// the next change begins.
#pragma once
#include <functional>
#include <memory>
#include <vector>

class ScreenChange {
 public:
  using Step = std::function<void()>;
  // Runs `change` immediately, unless another change is just beginning or ending. In that case `change` runs
  // afterwards: screens are notified at these moments, and may request a change themselves.
  void runWhenIdle(const Step& change);
  void animate(bool animated, const Step& changes, const Step& completion);
  // Runs an animation of any kind. `transition` must call `finish` at the end of the animation.
  void runTransition(const std::function<void(const Step& finish)>& transition, const Step& completion);
  void finish();  // completes the current change immediately
  bool isInProgress() const { return completion_ && *completion_; }

  static constexpr double duration = 0.35;

 private:
  struct StepQueue {
    void run(const Step& step);
    std::vector<Step> waiting;
    bool isRunning = false;
  };
  std::shared_ptr<StepQueue> queue_ = std::make_shared<StepQueue>();
  std::shared_ptr<Step> completion_;
};
