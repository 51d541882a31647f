#include "platform/UIKit/Views/ScreenChange.h"

#include "platform/UIKit/Views/UIView.h"

static void runOnce(const std::shared_ptr<ScreenChange::Step>& step) {
  if (!step) return;
  if (auto run = std::exchange(*step, nullptr)) run();
}

void ScreenChange::begin(const Step& change) {
  waiting_.push_back(change);
  if (std::exchange(begins_, true)) return;
  struct Begun {
    ~Begun() { change.begins_ = false, change.waiting_.clear(); }
    ScreenChange& change;
  } begun{*this};
  while (!waiting_.empty()) {
    auto next = waiting_.front();
    waiting_.erase(waiting_.begin());
    next();
  }
}
void ScreenChange::run(bool animated, const Step& movement, const Step& end) {
  finish();
  auto step = end_ = std::make_shared<Step>(end);
  if (animated)
    return UIView::animateWithDurationAnimationsCompletion(duration, movement, [step](bool) { runOnce(step); });
  movement();
  runOnce(step);
}
void ScreenChange::finish() { runOnce(std::shared_ptr(end_)); }
