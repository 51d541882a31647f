/*
 * Measures dates in seconds since 1970, with fractions; two dates are equal if these numbers are.
 */
#include "platform/Foundation/NSDate.h"

#include <chrono>

IMPLEMENT(NSDate)

Date NSDate::date() {
  std::chrono::duration<double> now = std::chrono::system_clock::now().time_since_epoch();
  return make<NSDate>(now.count());
}
bool NSDate::isEqual(const Object& other) const {
  auto date = as<NSDate>(other);
  return date && date->seconds_ == seconds_;
}
