// The source of the present time. Tests replace it by a clock that only advances in steps.
#pragma once
#include <atomic>
#include <cstdint>

class Clock {
 public:
  static Clock& current();

  virtual double date() const;     // seconds since 1970; may jump back when the date is set
  virtual int64_t uptime() const;  // nanoseconds since an arbitrary start; never goes back
  int64_t uptimeAfter(double seconds) const;
  virtual int64_t sinceBoot() const;  // like `uptime`, but also advances while the device sleeps
  double secondsSinceBoot() const { return double(sinceBoot()) / 1e9; }

  // Called before waiting. A stepped clock can advance to `uptime` and return true. The system's clock returns false,
  // so the caller has to sleep.
  virtual bool skipTo(int64_t uptime);

 protected:
  ~Clock() = default;
  static std::atomic<Clock*> replacement;
};
