// Reckons with days, weeks and years as the user's calendar has them.
#pragma once
#include "platform/Foundation/Time/NSTimeZone.h"

class NSDateComponents : public NSObject {
  OBJECT(NSDateComponents, NSObject)
  PROPERTY(int64_t, year, setYear)
  PROPERTY(int64_t, month, setMonth)  // from 1
  PROPERTY(int64_t, week, setWeek)
  PROPERTY(int64_t, day, setDay)
  PROPERTY(int64_t, hour, setHour)
  PROPERTY(int64_t, minute, setMinute)
  PROPERTY(int64_t, second, setSecond)
};

class NSCalendar : public NSObject {
  OBJECT(NSCalendar, NSObject)
  static Ref<NSCalendar> currentCalendar();

  Ref<NSDateComponents> componentsFromDate(const Date& date) const;  // all but the week
  // Without a day it is the first of the month. An hour that the clocks skip is the next one.
  Date dateFromComponents(const Ref<NSDateComponents>& components) const;

  // Keeps the time of day. A day that a month doesn't have becomes its last one.
  Date dateByAddingComponentsToDate(const Ref<NSDateComponents>& components, const Date& date) const;
};
