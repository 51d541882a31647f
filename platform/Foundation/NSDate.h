// A moment.
#pragma once
#include "platform/Runtime/Values.h"

class NSDate;
using Date = Ref<NSDate>;

class NSDate : public NSObject {
  OBJECT(NSDate, NSObject)
  void init(double secondsSince1970) { seconds_ = secondsSince1970; }

  static Date date();  // now
  static Date dateWithTimeIntervalSince1970(double seconds) { return make<NSDate>(seconds); }

  double timeIntervalSince1970() const { return seconds_; }

  bool isEqual(const Object& other) const override;
  // Uses the same number as isEqual, because equal objects need equal hashes.
  size_t hash() const override { return std::hash<double>()(seconds_); }
  // No method changes the seconds after init, so the object itself can serve as its copy.
  Object copy() const override { return self(); }

 private:
  double seconds_ = 0;
};
