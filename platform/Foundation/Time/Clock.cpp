/*
 * Gives the time in three forms, from the system or from a replacement that is looked up at each
 * call of `current`. Deadlines are computed from `uptime`, so setting the date doesn't shift them.
 */
#include "platform/Foundation/Time/Clock.h"

#include <time.h>

#include <chrono>
#include <cmath>
#include <limits>

using namespace std::chrono;

std::atomic<Clock*> Clock::replacement{nullptr};

Clock& Clock::current() {
  static Clock system;
  auto other = replacement.load();
  return other ? *other : system;
}

double Clock::date() const { return duration<double>(system_clock::now().time_since_epoch()).count(); }
int64_t Clock::uptime() const { return duration_cast<nanoseconds>(steady_clock::now().time_since_epoch()).count(); }

int64_t Clock::sinceBoot() const {
  timespec time;
  clock_gettime(CLOCK_BOOTTIME, &time);
  return time.tv_sec * 1'000'000'000 + time.tv_nsec;
}

int64_t Clock::uptimeAfter(double seconds) const {
  constexpr double century = 3.2e9;  // longer times count as infinite, because the sum would overflow
  // Up to the limit, the product is at most 3.2e18, which leaves room below the maximum of about
  // 9.2e18 for the present uptime.
  if (seconds > century) return std::numeric_limits<int64_t>::max();
  return uptime() + (seconds > 0 ? std::llround(seconds * 1e9) : 0);
}

bool Clock::skipTo(int64_t) { return false; }
