#include "app/Classes/Library/DateWatch.h"

#include <cmath>
#include <utility>

#include "platform/Foundation/Time/Clock.h"

static constexpr double leap = 60, patience = 600;

static double sinceBoot() { return Clock::current().secondsSinceBoot(); }
static double dateOfBoot() { return Clock::current().date() - sinceBoot(); }

DateWatch::DateWatch() : startTime_(sinceBoot()), settledTime_(startTime_ + patience), bootDate_(dateOfBoot()) {}

double DateWatch::detectChange() {
  auto former = std::exchange(bootDate_, dateOfBoot());
  if (std::abs(bootDate_ - former) < leap) return 0;
  wasSet_ = true;
  settledTime_ = sinceBoot() + patience;
  return bootDate_ - former;
}
bool DateWatch::isSettled() const { return sinceBoot() >= settledTime_; }
bool DateWatch::wasSet() const { return wasSet_ && !isSettled(); }
bool DateWatch::isSinceStart(double date) const {
  return date >= bootDate_ + startTime_ && date <= bootDate_ + sinceBoot();
}
