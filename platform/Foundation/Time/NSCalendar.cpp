#include "platform/Foundation/Time/NSCalendar.h"

#include <unicode/calendar.h>

#include <algorithm>
#include <cmath>

#include "platform/Foundation/Text/ICU.h"

IMPLEMENT(NSDateComponents)
IMPLEMENT(NSCalendar)

Ref<NSCalendar> NSCalendar::currentCalendar() { return make<NSCalendar>(); }

Date NSCalendar::dateByAddingComponentsToDate(const Ref<NSDateComponents>& components, const Date& date) const {
  struct {
    int64_t amount;
    UCalendarDateFields field;
  } steps[] = {
      {components->year(), UCAL_YEAR}, {components->week(), UCAL_WEEK_OF_YEAR}, {components->day(), UCAL_DAY_OF_MONTH}};
  UErrorCode error = U_ZERO_ERROR;
  std::unique_ptr<icu::Calendar> calendar(icu::Calendar::createInstance(newIcuZone(*NSTimeZone::defaultTimeZone()),
                                                                        icuLocale(*NSLocale::currentLocale()), error));
  calendar->setTime(std::floor(icuDate(*date)), error);
  auto from = calendar->getTime(error);
  for (auto& s : steps) calendar->add(s.field, int32_t(std::clamp<int64_t>(s.amount, INT32_MIN, INT32_MAX)), error);
  // Only the distance counts: the calendar drops what is shorter than a millisecond.
  return date->dateByAddingTimeInterval((calendar->getTime(error) - from) / 1000);
}
