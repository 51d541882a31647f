/*
 * Keeps at most one pending call per timer in a run loop, and replaces it after each firing while
 * the timer is valid. The pending call retains the timer, while the timer refers to its loop only
 * weakly. The target doubles as the validity flag: `invalidate` clears it, and then neither firing
 * nor scheduling has an effect.
 */
#include "platform/Foundation/RunLoops/NSTimer.h"

#include <algorithm>
#include <cmath>

#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/RunLoops/PendingCalls.h"
#include "platform/Foundation/Time/Clock.h"

IMPLEMENT(NSTimer)

void NSTimer::init(NSTimeInterval interval, const Object& target, Selector selector, const Object& userInfo,
                   bool repeats) {
  constexpr NSTimeInterval shortest = 0.0001;
  // `nextFiringTime` divides by the interval and steps forward by it, so zero or a negative value
  // must not get through.
  interval_ = std::max(interval, shortest);
  target_ = target;
  selector_ = selector;
  userInfo_ = userInfo;
  repeats_ = repeats;
  // Counted from the creation of the timer, not from when it is added to a loop.
  firstFiringTime_ = Clock::current().uptimeAfter(interval_);
}

Ref<NSTimer> NSTimer::timerWithTimeIntervalTargetSelectorUserInfoRepeats(NSTimeInterval interval, const Object& target,
                                                                         Selector selector, const Object& userInfo,
                                                                         bool repeats) {
  return make<NSTimer>(interval, target, selector, userInfo, repeats);
}
Ref<NSTimer> NSTimer::scheduledTimerWithTimeIntervalTargetSelectorUserInfoRepeats(
    NSTimeInterval interval, const Object& target, Selector selector, const Object& userInfo, bool repeats) {
  auto timer = make<NSTimer>(interval, target, selector, userInfo, repeats);
  NSRunLoop::currentRunLoop()->addTimerForMode(timer, NSDefaultRunLoopMode);
  return timer;
}

void NSTimer::fire() {
  if (!isValid()) return;
  auto target = target_;  // retained here, because the operation may invalidate the timer
  performSelectorWithObject(target, selector_, this);
  if (!repeats_) invalidate();
}

void NSTimer::invalidate() {
  // During a firing the loop has already taken the call out, so there is nothing left to cancel.
  if (auto loop = loop_.get()) loop->pendingCalls().cancel(pendingCall_);
  loop_ = nullptr;
  target_ = userInfo_ = nullptr;
}

void NSTimer::scheduleInRunLoop(const Ref<NSRunLoop>& loop, Key mode) {
  if (!isValid()) return;
  auto modes = arrayOf(std::string(mode));
  // A timer that is already scheduled keeps its due time. Adding it to the same loop for a second
  // mode gives one call with both modes, while another loop takes it over with the new mode only.
  auto due = firstFiringTime_;
  if (auto previousLoop = loop_.get()) {
    previousLoop->pendingCalls().cancel(pendingCall_);
    due = pendingCall_.first;
    if (previousLoop == loop) modes = modes->arrayByAddingObjectsFromArray(modes_);
  }
  loop_ = loop;
  modes_ = modes;
  scheduleNextFiring(due);
}
void NSTimer::scheduleNextFiring(int64_t due) {
  auto loop = loop_.get();
  if (!loop) return;
  loop->pendingCalls().cancel(pendingCall_);  // the operation may have added the timer to a run loop again
  auto fireAndReschedule = [timer = Ref<NSTimer>(this)] {
    timer->fire();
    // A timer that doesn't repeat has been invalidated by `fire`, so it ends here.
    if (timer->isValid()) timer->scheduleNextFiring(timer->nextFiringTime());
  };
  pendingCall_ = loop->pendingCalls().add(due, {fireAndReschedule, modes_, {}, {}, {}});
}

// Returns the next firing time after now. It is counted from the first firing, so rounding errors don't add up, and
// missed firings are skipped.
int64_t NSTimer::nextFiringTime() const {
  auto now = Clock::current().uptime();
  // With an interval of 0.5 s, a first firing at 10 s and the present time 11.2 s, 2.4 intervals
  // have passed, rounded down to 2. That gives 11.0 s, which is over, so the loop goes on to 11.5
  // s. The result must be later than now, or the same firing would be scheduled twice.
  auto intervals = std::floor(double(now - firstFiringTime_) / 1e9 / interval_);
  int64_t due;
  do due = firstFiringTime_ + std::llround(intervals++ * interval_ * 1e9);
  while (due <= now);
  return due;
}
