// A point in time.
#pragma once
#include "platform/Runtime/Runtime.h"

// Holds a date as one number, the seconds since 1970 in GMT, which doesn't depend on a time zone
// or calendar. The number is set by `init` and no other method changes it; calculations create new
// dates.
class NSDate;
using Date = Ref<NSDate>;
using NSTimeInterval = double;

class NSDate : public NSObject {
  OBJECT(NSDate, NSObject)
  void init() override;  // sets the present time
  void init(NSTimeInterval since1970) { seconds_ = since1970; }

  static Date date() { return make<NSDate>(); }
  static Date dateWithTimeIntervalSinceNow(NSTimeInterval seconds);
  static Date dateWithTimeIntervalSince1970(NSTimeInterval seconds) { return make<NSDate>(seconds); }

  NSTimeInterval timeIntervalSince1970() const { return seconds_; }
  NSTimeInterval timeIntervalSinceNow() const;
  NSTimeInterval timeIntervalSinceDate(const Date& other) const { return seconds_ - other->seconds_; }

  Date dateByAddingTimeInterval(NSTimeInterval seconds) const { return make<NSDate>(seconds_ + seconds); }
  int compare(const Date& other) const;  // -1 if this date is earlier, 0 if both are equal, 1 if it is later

  bool isEqual(const Object& other) const override;
  // Uses the same number as `isEqual`, so equal dates have equal hashes and can serve as keys.
  size_t hash() const override { return std::hash<double>()(seconds_); }
  String description() const override;  // "2015-04-01 12:00:00 +0000"
  // Since dates aren't changed after `init`, a copy can be the same object.
  Object copy() const override { return self(); }

 private:
  NSTimeInterval seconds_ = 0;
};
