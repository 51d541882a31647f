// Time that stands still until a test lets it pass. Nothing sleeps meanwhile: the main run loop leaps to what is due
// next. What is still pending when the clock goes is called off. For the work of a queue, wait with sync([] {}).
#pragma once
#include <chrono>
#include <limits>

#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Foundation/RunLoops/NSThread.h"
#include "platform/Foundation/RunLoops/PendingCalls.h"
#include "platform/Foundation/Time/Clock.h"

class SteppedClock : public Clock {
 public:
  SteppedClock() : former_(replacement.exchange(this)) {}
  ~SteppedClock() {
    NSRunLoop::mainRunLoop()->calls().callOff([](auto&) { return true; });
    replacement = former_;
  }

  // Runs all that is due on the way, each at its own time, and what that brings about at once.
  void step(double seconds = 0) { NSRunLoop::mainRunLoop()->runFor(seconds); }

  // Lets no time pass, but waits for what other threads bring. False when it doesn't come.
  bool await(const std::function<bool()>& condition) {
    using namespace std::chrono;
    auto giveUp = steady_clock::now() + seconds(20);
    still_ = true;
    while (!condition() && steady_clock::now() < giveUp)
      NSRunLoop::mainRunLoop()->runModeBeforeDate(NSDefaultRunLoopMode, make<NSDate>(date() + 0.01));
    still_ = false;
    return condition();
  }

  double date() const override { return startDate + double(now_) / 1e9; }
  int64_t uptime() const override { return now_; }
  bool skipTo(int64_t uptime) override {
    if (still_ || !NSThread::isMainThread() || uptime == std::numeric_limits<int64_t>::max()) return false;
    now_ = uptime;
    return true;
  }

  static constexpr double startDate = 1427889600;  // 2015-04-01 12:00:00 UTC

 private:
  std::atomic<int64_t> now_{0};
  std::atomic<bool> still_{false};
  Clock* former_;
};
