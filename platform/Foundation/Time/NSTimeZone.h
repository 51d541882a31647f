// A time zone, with its changes over the years.
#pragma once
#include "platform/Foundation/Time/NSDate.h"
#include "platform/Runtime/Values/NSString.h"

class NSTimeZone : public NSObject {
  OBJECT(NSTimeZone, NSObject)
  void init() override { name_ = "UTC"; }
  static Ref<NSTimeZone> timeZoneWithName(const String& name);  // UTC, Europe/Paris, GMT+2; empty for an unknown one
  static Ref<NSTimeZone> systemTimeZone();                      // the device's, read once
  static void resetSystemTimeZone();                            // it is read anew
  static Ref<NSTimeZone> defaultTimeZone();                     // the system's until the program sets another one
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
