/*
 * Compares dates by their seconds since 1970, prints them in GMT, and takes the present time from
 * the replaceable clock.
 */
#include "platform/Foundation/Time/NSDate.h"

#include <cmath>
#include <ctime>

#include "platform/Foundation/Time/Clock.h"

IMPLEMENT(NSDate)

void NSDate::init() { seconds_ = Clock::current().date(); }

Date NSDate::dateWithTimeIntervalSinceNow(NSTimeInterval seconds) {
  return make<NSDate>(Clock::current().date() + seconds);
}

NSTimeInterval NSDate::timeIntervalSinceNow() const { return seconds_ - Clock::current().date(); }
int NSDate::compare(const Date& other) const { return (seconds_ > other->seconds_) - (seconds_ < other->seconds_); }

bool NSDate::isEqual(const Object& other) const {
  auto date = as<NSDate>(other);
  return date && date->seconds_ == seconds_;
}
String NSDate::description() const {
  // Rounds down also before 1970: -0.5 becomes -1, which is 23:59:59 on the last day of 1969. A
  // plain conversion would give 0.
  auto time = time_t(std::floor(seconds_));
  tm parts{};
  char text[64] = "";
  // If the year doesn't fit into `tm`, the text stays empty.
  if (gmtime_r(&time, &parts)) strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S +0000", &parts);
  return text;
}
