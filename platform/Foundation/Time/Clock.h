// Where the time comes from. Another clock can take the place of the system's, so that time passes by steps.
#pragma once
#include <atomic>
#include <cstdint>

class Clock {
 public:
  static Clock& current();

  virtual double date() const;     // seconds since 1970; may be set back
  virtual int64_t uptime() const;  // nanoseconds since some start, always forwards
  int64_t uptimeAfter(double seconds) const;
  virtual int64_t sinceBoot() const;  // the same, but it goes on while the device sleeps
  double secondsSinceBoot() const { return double(sinceBoot()) / 1e9; }

  // Called in place of waiting. A clock that moves by itself answers false, and the caller sleeps.
  virtual bool skipTo(int64_t uptime);

 protected:
  ~Clock() = default;
  static std::atomic<Clock*> replacement;
};
