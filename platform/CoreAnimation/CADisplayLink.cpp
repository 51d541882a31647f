#include "platform/CoreAnimation/CADisplayLink.h"

#include "platform/CoreAnimation/CAAnimation.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"

IMPLEMENT(CADisplayLink)

static constexpr double frame = 1 / 60.0;

Ref<CADisplayLink> CADisplayLink::displayLinkWithTargetSelector(const Object& target, Selector selector) {
  auto link = make<CADisplayLink>();
  link->target_ = target;
  link->selector_ = selector;
  return link;
}
void CADisplayLink::addToRunLoopForMode(const Ref<NSRunLoop>& loop, Key mode) {
  auto timer = NSTimer::timerWithTimeIntervalTargetSelectorUserInfoRepeats(frame, this, "tick:", nullptr, true);
  loop->addTimerForMode(timer, mode);
  timers_.push_back(timer);
}
void CADisplayLink::invalidate() {
  for (auto& timer : std::exchange(timers_, {})) timer->invalidate();
  target_ = nullptr;
}

double CADisplayLink::timestamp() const { return timestamp_; }
double CADisplayLink::duration() const { return frame; }
void CADisplayLink::tick(const Ref<NSTimer>&) {
  double now = CACurrentMediaTime();
  if (paused_ || now == timestamp_) return;  // the timers of several modes can fire in the same frame
  timestamp_ = now;
  performSelectorWithObject(target_, selector_, this);
}
