// Calls an operation of its target once, or repeatedly until it is invalidated. Retains the target until then.
#pragma once
#include "platform/Foundation/RunLoops/NSRunLoop.h"

class NSTimer : public NSObject {
  OBJECT(NSTimer, NSObject)
  void init(NSTimeInterval interval, const Object& target, Selector selector, const Object& userInfo, bool repeats);

  // The timer must still be added to a run loop.
  static Ref<NSTimer> timerWithTimeIntervalTargetSelectorUserInfoRepeats(NSTimeInterval interval, const Object& target,
                                                                         Selector selector, const Object& userInfo,
                                                                         bool repeats);
  static Ref<NSTimer> scheduledTimerWithTimeIntervalTargetSelectorUserInfoRepeats(NSTimeInterval interval,
                                                                                  const Object& target,
                                                                                  Selector selector,
                                                                                  const Object& userInfo, bool repeats);

  void fire();  // calls the operation now, with the timer as its argument
  void invalidate();
  bool isValid() const { return bool(target_); }

  Object userInfo() const { return userInfo_; }

 private:
  friend class NSRunLoop;
  void scheduleInRunLoop(const Ref<NSRunLoop>& loop, Key mode);
  void scheduleNextFiring(int64_t due);
  int64_t nextFiringTime() const;

  NSTimeInterval interval_ = 0;
  Object target_, userInfo_;
  Selector selector_;
  bool repeats_ = false;

  int64_t firstFiringTime_ = 0;
  Weak<NSRunLoop> loop_;
  Array modes_;
  std::pair<int64_t, uint64_t> pendingCall_;  // identifies the next firing in `loop_`
};
