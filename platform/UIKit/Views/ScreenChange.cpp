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
  carry(
      [&](const Step& arrived) {
        if (animated)
          return UIView::animateWithDurationAnimationsCompletion(duration, movement, [=](bool) { arrived(); });
        movement();
        arrived();
      },
      end);
}
void ScreenChange::carry(const std::function<void(const Step&)>& transition, const Step& end) {
  finish();
  auto step = end_ = std::make_shared<Step>(end);
  transition([step] { runOnce(step); });
}
void ScreenChange::finish() { runOnce(std::shared_ptr(end_)); }
