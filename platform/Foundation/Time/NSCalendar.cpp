/*
 * Converts between dates and their parts, and adds parts to dates, with ICU's calendar. Each call
 * creates a calendar of its own from the current locale and default time zone, so a change of
 * either takes effect at the next call and no state is shared.
 */
#include "platform/Foundation/Time/NSCalendar.h"

#include <unicode/calendar.h>

#include <algorithm>
#include <cmath>

#include "platform/Foundation/Text/ICU.h"

IMPLEMENT(NSDateComponents)
IMPLEMENT(NSCalendar)

Ref<NSCalendar> NSCalendar::currentCalendar() { return make<NSCalendar>(); }

// Returns the user's calendar in their time zone, set to the date.
static std::unique_ptr<icu::Calendar> calendarAt(UDate date, UErrorCode& error) {
  std::unique_ptr<icu::Calendar> calendar(icu::Calendar::createInstance(newIcuZone(*NSTimeZone::defaultTimeZone()),
                                                                        icuLocale(*NSLocale::currentLocale()), error));
  calendar->setTime(date, error);
  return calendar;
}
// ICU takes 32-bit fields. Larger amounts are limited instead of wrapping around to the opposite
// sign.
static int32_t toInt32(int64_t amount) { return int32_t(std::clamp<int64_t>(amount, INT32_MIN, INT32_MAX)); }

Ref<NSDateComponents> NSCalendar::componentsFromDate(const Date& date) const {
  UErrorCode error = U_ZERO_ERROR;
  auto calendar = calendarAt(icuDate(*date), error);
  auto components = make<NSDateComponents>();
  components->setYear(calendar->get(UCAL_YEAR, error));
  // ICU counts months from 0, so January is 0 there and 1 here. `dateFromComponents` subtracts the
  // 1 again.
  components->setMonth(calendar->get(UCAL_MONTH, error) + 1);
  components->setDay(calendar->get(UCAL_DAY_OF_MONTH, error));
  components->setHour(calendar->get(UCAL_HOUR_OF_DAY, error));
  components->setMinute(calendar->get(UCAL_MINUTE, error));
  components->setSecond(calendar->get(UCAL_SECOND, error));
  return components;
}
Date NSCalendar::dateFromComponents(const Ref<NSDateComponents>& components) const {
  UErrorCode error = U_ZERO_ERROR;
  auto calendar = calendarAt(0, error);
  // Unsets the fields of the initial date, so that only those set below determine the result.
  calendar->clear();
  calendar->set(toInt32(components->year()), toInt32(components->month()) - 1,
                toInt32(std::max<int64_t>(components->day(), 1)), toInt32(components->hour()),
                toInt32(components->minute()), toInt32(components->second()));
  return dateFromICU(calendar->getTime(error));
}

// Adds the largest unit first, and the order matters: 30 January plus a month and a day is 28
// February, then 1 March. With the day first, it would be 31 January, then 28 February.
Date NSCalendar::dateByAddingComponentsToDate(const Ref<NSDateComponents>& components, const Date& date) const {
  struct {
    int64_t amount;
    UCalendarDateFields field;
  } steps[] = {{components->year(), UCAL_YEAR},
               {components->month(), UCAL_MONTH},
               {components->week(), UCAL_WEEK_OF_YEAR},
               {components->day(), UCAL_DAY_OF_MONTH}};
  UErrorCode error = U_ZERO_ERROR;
  auto calendar = calendarAt(std::floor(icuDate(*date)), error);
  // Read back from the calendar, so that both ends of the difference are whole milliseconds and
  // the fraction isn't counted.
  auto from = calendar->getTime(error);
  for (auto& s : steps) calendar->add(s.field, toInt32(s.amount), error);
  // Adds the difference to the original date, because the calendar drops fractions of a millisecond.
  return date->dateByAddingTimeInterval((calendar->getTime(error) - from) / 1000);
}
