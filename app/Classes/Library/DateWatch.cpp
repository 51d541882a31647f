#include "app/Classes/Library/DateWatch.h"

#include <cmath>
#include <utility>

#include "platform/Foundation/Time/Clock.h"

static constexpr double smallestChange = 60, settlingTime = 600;

static double sinceBoot() { return Clock::current().secondsSinceBoot(); }
static double dateOfBoot() { return Clock::current().date() - sinceBoot(); }
static int64_t nextSettledTime() { return Clock::current().uptimeAfter(settlingTime); }

DateWatch::DateWatch() : startTime_(sinceBoot()), settledTime_(nextSettledTime()), bootDate_(dateOfBoot()) {}

double DateWatch::detectChange() {
  auto previous = std::exchange(bootDate_, dateOfBoot());
  if (std::abs(bootDate_ - previous) < smallestChange) return 0;
  wasSet_ = true;
  settledTime_ = nextSettledTime();
  return bootDate_ - previous;
}
bool DateWatch::isSettled() const { return Clock::current().uptime() >= settledTime_; }
bool DateWatch::wasSet() const { return wasSet_ && !isSettled(); }
bool DateWatch::isSinceStart(double date) const {
  return date >= bootDate_ + startTime_ && date <= bootDate_ + sinceBoot();
}
