#include "platform/UIKit/Views/ScreenChange.h"

#include "platform/UIKit/Views/UIView.h"

static void runOnce(const std::shared_ptr<ScreenChange::Step>& step) {
  if (!step) return;
  if (auto run = std::exchange(*step, nullptr)) run();
}

void ScreenChange::Turns::take(const Step& step) {
  if (areTaken) return step();
  struct Taken {
    explicit Taken(Turns& turns) : turns(turns) { turns.areTaken = true; }
    ~Taken() { turns.areTaken = false, turns.waiting.clear(); }
    Turns& turns;
  } taken{*this};
  step();
  while (!waiting.empty()) {
    auto next = waiting.front();
    waiting.erase(waiting.begin());
    next();
  }
}
void ScreenChange::begin(const Step& change) {
  if (turns_->areTaken) return turns_->waiting.push_back(change);
  std::shared_ptr(turns_)->take(change);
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
  transition([step, turns = turns_] { turns->take([&] { runOnce(step); }); });
}
void ScreenChange::finish() {
  std::shared_ptr(turns_)->take([step = end_] { runOnce(step); });
}
