// Time that stands still until a test lets it pass. Nothing sleeps meanwhile: the main run loop leaps to what is due
// next. What is still pending when the clock goes is called off. For the work of a queue, wait with sync([] {}).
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

  // Runs all that is due on the way, each at its own time, and what that brings about at once.
  void step(double seconds = 0) { NSRunLoop::mainRunLoop()->runFor(seconds); }

  // Lets no time pass, but waits for what other threads bring. False when it doesn't come.
  bool await(const std::function<bool()>& condition) {
    using namespace std::chrono;
    auto giveUp = steady_clock::now() + seconds(60);
    time_.still = true;
    bool holds = false;
    while (!(holds = condition()) && steady_clock::now() < giveUp)
      NSRunLoop::mainRunLoop()->runModeBeforeDate(NSDefaultRunLoopMode, make<NSDate>(date() + 0.01));
    time_.still = false;
    return holds;
  }

  // Somebody sets the date wrong by so many seconds. The time since the start of the device goes on as ever.
  void setDateWrongBy(double seconds) { time_.wrongBy = seconds; }

  double date() const { return time_.date(); }
  int64_t uptime() const { return time_.uptime(); }

  static constexpr double startDate = 1427889600;  // 2015-04-01 12:00:00 UTC

 private:
  class Time : public Clock {
   public:
    // Never deleted: other threads may still read it when its test is over.
    static Time& start() {
      static auto& all = *new std::vector<Time*>;
      all.push_back(new Time);
      return *all.back();
    }
    void end() { replacement = former_; }

    double date() const override { return startDate + double(now_) / 1e9 + wrongBy; }
    int64_t uptime() const override { return now_; }
    int64_t sinceBoot() const override { return now_; }
    bool skipTo(int64_t uptime) override {
      if (still || !NSThread::isMainThread() || uptime == std::numeric_limits<int64_t>::max()) return false;
      now_ = uptime;
      return true;
    }
    std::atomic<bool> still{false};
    std::atomic<double> wrongBy{0};

   private:
    Time() : former_(replacement.exchange(this)) {}
    std::atomic<int64_t> now_{0};
    Clock* former_;
  };
  Time& time_;
};
