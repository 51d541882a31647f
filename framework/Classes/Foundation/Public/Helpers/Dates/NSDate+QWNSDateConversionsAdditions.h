// Dates as texts and back, in the program's current language unless a locale is named. Formatters are kept for each
// thread, format and locale, since making one is slow.
#pragma once
#include "platform/Foundation/Time/NSDateFormatter.h"

// For the calling thread only. No identifier stands for the device's locale.
Ref<NSDateFormatter> formatterWithDateFormatForLocaleIdentifier(const String& format, const String& identifier);

// Empty where the text does not follow the format.
Date dateFromStringWithDateFormat(const String& text, const String& format);
Date dateFromStringWithDateFormatForLocaleIdentifier(const String& text, const String& format,
                                                     const String& identifier);
String stringFromDateWithDateFormat(const Date& date, const String& format);
String stringFromDateWithDateFormatForLocaleIdentifier(const Date& date, const String& format,
                                                       const String& identifier);
inline String stringWithDateFormat(const Date& date, const String& format) {
  return stringFromDateWithDateFormat(date, format);
}
inline String stringWithDateFormatForLocaleIdentifier(const Date& date, const String& format,
                                                      const String& identifier) {
  return stringFromDateWithDateFormatForLocaleIdentifier(date, format, identifier);
}
String stringWithDateStyleAndTimeStyle(const Date& date, NSDateFormatterStyle dateStyle,
                                       NSDateFormatterStyle timeStyle);  // in the device's locale

// Another moment: the one at which the clocks of the first zone show what those of the second show now.
Date dateFromTimeZoneToTimeZone(const Date& date, const Ref<NSTimeZone>& from, const Ref<NSTimeZone>& to);
Date localDate(const Date& date);  // from UTC to the system's zone
Date UTCDate(const Date& date);    // and back

// As on the wire: always in UTC.
Date dateFromStringWithISO8601TimePointFormat(const String& text);  // 2015-03-07T14:22:05Z
String stringWithISO8601TimePointFormat(const Date& date);
String stringWithISO8601TimePointMinimalFormat(const Date& date);  // 20150307T142205Z
