// Calculates with dates in the user's calendar, and compares them.
#pragma once
#include "platform/Foundation/Time/NSDate.h"

Date dateAtBeginningOfDay(const Date& date);  // in the default time zone
Date dateAtYesterday(const Date& date);
Date dateAtTomorrow(const Date& date);
Date dateAtLastWeek(const Date& date);
Date dateAtNextWeek(const Date& date);

// Negative numbers go back. The time of day stays the same.
Date dateByAdvancingDays(const Date& date, int64_t days);
Date dateByAdvancingWeeks(const Date& date, int64_t weeks);
Date dateByAdvancingYears(const Date& date, int64_t years);

bool isAtBeginningOfDay(const Date& date);
bool isBefore(const Date& date, const Date& other);
bool isBetweenDateAndDate(const Date& date, const Date& from, const Date& to);  // excluding `from` and `to`
double timeIntervalSinceDateInHours(const Date& date, const Date& other);
