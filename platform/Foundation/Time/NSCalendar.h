// Calculates with days, weeks, months and years in the user's calendar.
#pragma once
#include "platform/Foundation/Time/NSTimeZone.h"

class NSDateComponents : public NSObject {
  OBJECT(NSDateComponents, NSObject)
  PROPERTY(int64_t, year, setYear)
  PROPERTY(int64_t, month, setMonth)  // January is 1
  PROPERTY(int64_t, week, setWeek)
  PROPERTY(int64_t, day, setDay)
  PROPERTY(int64_t, hour, setHour)
  PROPERTY(int64_t, minute, setMinute)
  PROPERTY(int64_t, second, setSecond)
};

class NSCalendar : public NSObject {
  OBJECT(NSCalendar, NSObject)
  static Ref<NSCalendar> currentCalendar();

  Ref<NSDateComponents> componentsFromDate(const Date& date) const;  // all except the week
  // Without a day, it is the first of the month. A time that is skipped when summer time starts is moved forward by the
  // length of the gap: 2:30 becomes 3:30.
  Date dateFromComponents(const Ref<NSDateComponents>& components) const;

  // Keeps the time of day. If the month is too short for the day, the result is its last day: one month after 31
  // January is 28 February.
  Date dateByAddingComponentsToDate(const Ref<NSDateComponents>& components, const Date& date) const;
};
