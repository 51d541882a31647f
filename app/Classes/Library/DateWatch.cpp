#include "app/Classes/Library/DateWatch.h"

#include <cmath>
#include <utility>

#include "platform/Foundation/Time/Clock.h"

static constexpr double smallestChange = 60, settlingTime = 600;

static double sinceBoot() { return Clock::current().secondsSinceBoot(); }
static double dateOfBoot() { return Clock::current().date() - sinceBoot(); }

DateWatch::DateWatch() : startTime_(sinceBoot()), settledTime_(startTime_ + settlingTime), bootDate_(dateOfBoot()) {}

double DateWatch::detectChange() {
  auto now = sinceBoot();
  bool hasSlept = now - std::exchange(lastCheck_, now) > smallestChange;
  auto previous = std::exchange(bootDate_, dateOfBoot());
  bool isSet = std::abs(bootDate_ - previous) >= smallestChange;
  if (isSet || hasSlept) {
    wasSet_ = isSet || wasSet();
    settledTime_ = now + settlingTime;
  }
  return isSet ? bootDate_ - previous : 0;
}
bool DateWatch::isSettled() const { return sinceBoot() >= settledTime_; }
bool DateWatch::wasSet() const { return wasSet_ && !isSettled(); }
bool DateWatch::isSinceStart(double date) const {
  return date >= bootDate_ + startTime_ && date <= bootDate_ + sinceBoot();
}
