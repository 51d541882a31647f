/*
 * Moves dates by calendar units and compares them. The beginning of a day is found by way of text:
 * the date is formatted and parsed again, or its time of day is compared as digits. The functions
 * for yesterday, tomorrow and the weeks all lead to one helper that lets the calendar add a single
 * component.
 */
#include "framework/Classes/Foundation/Public/Helpers/Dates/NSDate+NSDateCalculationsAdditions.h"
#include "framework/Classes/Foundation/Public/Helpers/Dates/NSDate+QWNSDateConversionsAdditions.h"
#include "platform/Foundation/Time/NSCalendar.h"

// Dates are formatted in English for calculations, because other languages may have their own digits and calendars.
static constexpr char calculationLocale[] = "en";

Date dateAtBeginningOfDay(const Date& date) {
  // The format has no time, so parsing the text gives midnight. The order of the fields doesn't
  // matter, as long as both steps use the same format and locale.
  static constexpr char day[] = "yyyy-d-M";
  return dateFromStringWithDateFormatForLocaleIdentifier(
      stringWithDateFormatForLocaleIdentifier(date, day, calculationLocale), day, calculationLocale);
}
Date dateAtYesterday(const Date& date) { return dateByAdvancingDays(date, -1); }
Date dateAtTomorrow(const Date& date) { return dateByAdvancingDays(date, 1); }
Date dateAtLastWeek(const Date& date) { return dateByAdvancingWeeks(date, -1); }
Date dateAtNextWeek(const Date& date) { return dateByAdvancingWeeks(date, 1); }

// `set` chooses the component that gets the amount. The calendar does the addition, because a day
// isn't always 86400 seconds: when the clocks change, a fixed number of seconds would shift the
// time of day.
static Date advanceDate(const Date& date, void (NSDateComponents::*set)(int64_t), int64_t amount) {
  if (!date) return {};
  auto step = make<NSDateComponents>();
  ((*step).*set)(amount);
  return NSCalendar::currentCalendar()->dateByAddingComponentsToDate(step, date);
}
Date dateByAdvancingDays(const Date& date, int64_t days) { return advanceDate(date, &NSDateComponents::setDay, days); }
Date dateByAdvancingWeeks(const Date& date, int64_t weeks) {
  return advanceDate(date, &NSDateComponents::setWeek, weeks);
}
Date dateByAdvancingYears(const Date& date, int64_t years) {
  return advanceDate(date, &NSDateComponents::setYear, years);
}

bool isAtBeginningOfDay(const Date& date) {
  // Fractions of a second aren't part of the format, so half a second after midnight still counts
  // as the beginning.
  return equal(stringWithDateFormatForLocaleIdentifier(date, "HHmmss", calculationLocale), "000000");
}
// The result is also false if a date is null, so a false result doesn't prove that `date` is the
// same or later.
bool isBefore(const Date& date, const Date& other) { return date && other && date->timeIntervalSinceDate(other) < 0; }
bool isBetweenDateAndDate(const Date& date, const Date& from, const Date& to) {
  return isBefore(from, date) && isBefore(date, to);
}
double timeIntervalSinceDateInHours(const Date& date, const Date& other) {
  // 5400 seconds give 1.5, and the result is negative if `date` is the earlier one. A missing date
  // gives 0, just like two equal dates.
  return date && other ? date->timeIntervalSinceDate(other) / 3600 : 0;
}
