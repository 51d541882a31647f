// Converts Foundation's types to those of the ICU library, and dates back.
#pragma once
#include <unicode/locid.h>
#include <unicode/timezone.h>

#include "platform/Foundation/Time/NSLocale.h"
#include "platform/Foundation/Time/NSTimeZone.h"
#include "platform/Runtime/Values/ICUText.h"

inline icu::Locale icuLocale(const NSLocale& locale) { return {locale.localeIdentifier()->utf8().c_str()}; }
inline icu::TimeZone* newIcuZone(const NSTimeZone& zone) {
  return icu::TimeZone::createTimeZone(icuText(*zone.name()));
}
inline UDate icuDate(const NSDate& date) { return date.timeIntervalSince1970() * 1000; }
inline Date dateFromICU(UDate milliseconds) { return make<NSDate>(milliseconds / 1000); }

// Longer strings aren't parsed, because ICU's time for parsing grows with the square of their length. No number or date
// needs that many characters.
inline constexpr size_t maxParsedLength = 1000;
