#include "platform/UIKit/Views/ScreenChange.h"

#include "platform/UIKit/Views/UIView.h"

static void runOnce(const std::shared_ptr<ScreenChange::Step>& step) {
  if (!step) return;
  if (auto run = std::exchange(*step, nullptr)) run();
}

void ScreenChange::StepQueue::run(const Step& step) {
  if (isRunning) return step();
  struct RunningMark {
    explicit RunningMark(StepQueue& queue) : queue(queue) { queue.isRunning = true; }
    ~RunningMark() { queue.isRunning = false, queue.waiting.clear(); }
    StepQueue& queue;
  } mark{*this};
  step();
  while (!waiting.empty()) {
    auto next = waiting.front();
    waiting.erase(waiting.begin());
    next();
  }
}
void ScreenChange::runWhenIdle(const Step& change) {
  if (queue_->isRunning) return queue_->waiting.push_back(change);
  std::shared_ptr(queue_)->run(change);
}
void ScreenChange::animate(bool animated, const Step& changes, const Step& completion) {
  runTransition(
      [&](const Step& finish) {
        if (animated)
          return UIView::animateWithDurationAnimationsCompletion(duration, changes, [=](bool) { finish(); });
        changes();
        finish();
      },
      completion);
}
void ScreenChange::runTransition(const std::function<void(const Step&)>& transition, const Step& completion) {
  finish();
  auto step = completion_ = std::make_shared<Step>(completion);
  transition([step, queue = queue_] { queue->run([&] { runOnce(step); }); });
}
void ScreenChange::finish() {
  std::shared_ptr(queue_)->run([step = completion_] { runOnce(step); });
}
