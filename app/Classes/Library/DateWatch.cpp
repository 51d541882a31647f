#include "app/Classes/Library/DateWatch.h"

#include <cmath>
#include <utility>

#include "platform/Foundation/Time/Clock.h"

static constexpr double leap = 60, patience = 600;

static double sinceBoot() { return Clock::current().secondsSinceBoot(); }
static double dateOfBoot() { return Clock::current().date() - sinceBoot(); }

DateWatch::DateWatch() : start_(sinceBoot()), trustedFrom_(start_ + patience), boot_(dateOfBoot()) {}

double DateWatch::look() {
  auto former = std::exchange(boot_, dateOfBoot());
  if (std::abs(boot_ - former) < leap) return 0;
  wasSet_ = true;
  trustedFrom_ = sinceBoot() + patience;
  return boot_ - former;
}
bool DateWatch::isSettled() const { return sinceBoot() >= trustedFrom_; }
bool DateWatch::wasSet() const { return wasSet_ && !isSettled(); }
bool DateWatch::isOfThisRun(double date) const { return date >= boot_ + start_ && date <= boot_ + sinceBoot(); }
