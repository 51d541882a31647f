#include "platform/UIKit/Views/ScreenChange.h"

#include "platform/UIKit/Views/UIView.h"

static void runOnce(const std::shared_ptr<ScreenChange::Step>& step) {
  if (!step) return;
  if (auto run = std::exchange(*step, nullptr)) run();
}

void ScreenChange::StepQueue::run(const Step& step) {
  if (areTaken) return step();
  struct Taken {
    explicit Taken(StepQueue& turns) : turns(turns) { turns.areTaken = true; }
    ~Taken() { turns.areTaken = false, turns.waiting.clear(); }
    StepQueue& turns;
  } taken{*this};
  step();
  while (!waiting.empty()) {
    auto next = waiting.front();
    waiting.erase(waiting.begin());
    next();
  }
}
void ScreenChange::runInTurn(const Step& change) {
  if (queue_->areTaken) return queue_->waiting.push_back(change);
  std::shared_ptr(queue_)->run(change);
}
void ScreenChange::animate(bool animated, const Step& movement, const Step& end) {
  runTransition(
      [&](const Step& arrived) {
        if (animated)
          return UIView::animateWithDurationAnimationsCompletion(duration, movement, [=](bool) { arrived(); });
        movement();
        arrived();
      },
      end);
}
void ScreenChange::runTransition(const std::function<void(const Step&)>& transition, const Step& end) {
  finish();
  auto step = end_ = std::make_shared<Step>(end);
  transition([step, turns = queue_] { turns->run([&] { runOnce(step); }); });
}
void ScreenChange::finish() {
  std::shared_ptr(queue_)->run([step = end_] { runOnce(step); });
}
