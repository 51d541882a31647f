// Replaces the system's time by one that only advances when a test steps it. Nothing sleeps: the main run loop skips to
// the next call that is due. Calls that are still pending when the clock is destroyed are cancelled. To wait for the
// work of a queue, use sync([] {}).
#pragma once
#include <chrono>
#include <limits>

#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Foundation/RunLoops/NSThread.h"
#include "platform/Foundation/RunLoops/PendingCalls.h"
#include "platform/Foundation/Time/Clock.h"

class SteppedClock {
 public:
  SteppedClock() : time_(Time::start()) {}
  ~SteppedClock() {
    NSRunLoop::mainRunLoop()->pendingCalls().cancel([](auto&) { return true; });
    time_.end();
  }
  SteppedClock(const SteppedClock&) = delete;

  // Advances the time and runs all calls that become due, each at its own time. Without seconds, runs only what is due
  // now.
  void step(double seconds = 0) { NSRunLoop::mainRunLoop()->runFor(seconds); }

  // Waits for other threads until the condition holds, while the clock stands still. Returns false after a minute.
  bool await(const std::function<bool()>& condition) {
    using namespace std::chrono;
    auto giveUp = steady_clock::now() + seconds(60);
    time_.isPaused = true;
    bool holds = false;
    while (!(holds = condition()) && steady_clock::now() < giveUp)
      NSRunLoop::mainRunLoop()->runModeBeforeDate(NSDefaultRunLoopMode, make<NSDate>(date() + 0.01));
    time_.isPaused = false;
    return holds;
  }

  // Shifts the date by these seconds, as if somebody had set it wrong. The uptime isn't affected.
  void setDateWrongBy(double seconds) { time_.dateOffset = seconds; }

  double date() const { return time_.date(); }
  int64_t uptime() const { return time_.uptime(); }

  static constexpr double startDate = 1427889600;  // 2015-04-01 12:00:00 UTC

 private:
  class Time : public Clock {
   public:
    // Clocks are never deleted, because other threads may still read one after its test has ended.
    static Time& start() {
      static auto& all = *new std::vector<Time*>;
      all.push_back(new Time);
      return *all.back();
    }
    void end() { replacement = previous_; }

    double date() const override { return startDate + double(now_) / 1e9 + dateOffset; }
    int64_t uptime() const override { return now_; }
    int64_t sinceBoot() const override { return now_; }
    bool skipTo(int64_t uptime) override {
      if (isPaused || !NSThread::isMainThread() || uptime == std::numeric_limits<int64_t>::max()) return false;
      now_ = uptime;
      return true;
    }
    std::atomic<bool> isPaused{false};
    std::atomic<double> dateOffset{0};

   private:
    Time() : previous_(replacement.exchange(this)) {}
    std::atomic<int64_t> now_{0};
    Clock* previous_;
  };
  Time& time_;
};
