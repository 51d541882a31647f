// A time zone, including its changes to and from summer time.
#pragma once
#include "platform/Foundation/Time/NSDate.h"
#include "platform/Runtime/Values/NSString.h"

class NSTimeZone : public NSObject {
  OBJECT(NSTimeZone, NSObject)
  void init() override { name_ = "UTC"; }
  static Ref<NSTimeZone> timeZoneWithName(const String& name);  // "UTC", "Europe/Paris", "GMT+2"; null if unknown
  static Ref<NSTimeZone> systemTimeZone();                      // the device's time zone, which is read only once
  static void resetSystemTimeZone();                            // the next call of `systemTimeZone` reads it again
  static Ref<NSTimeZone> defaultTimeZone();  // the system's time zone, unless the program has set another one
  static void setDefaultTimeZone(const Ref<NSTimeZone>& zone);

  String name() const { return name_; }
  int64_t secondsFromGMTForDate(const Date& date) const;

  bool isEqual(const Object& other) const override;
  size_t hash() const override { return name_->hash(); }
  String description() const override { return name_; }
  Object copy() const override { return self(); }

 private:
  String name_;
};
