// What Foundation's sources hand to ICU.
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
inline Date plainDate(UDate milliseconds) { return make<NSDate>(milliseconds / 1000); }

// Reading takes as long as the square of the digits. Nothing that is a number or a date has as many letters.
inline constexpr size_t maxParsedLength = 1000;
