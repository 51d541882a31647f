// Converts dates to strings and back, in the application's current language unless a locale is given. Formatters are
// cached by thread, format and locale, because creating one is slow.
#pragma once
#include "platform/Foundation/Time/NSDateFormatter.h"

// The formatter may only be used on the calling thread. If the identifier is null, it has the device's locale.
Ref<NSDateFormatter> formatterWithDateFormatForLocaleIdentifier(const String& format, const String& identifier);

// A string that can't be read with this format gives null.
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

// Shifts the date by the difference between the time zones. At the returned time, clocks in `from` show what clocks in
// `to` show at `date`.
Date dateFromTimeZoneToTimeZone(const Date& date, const Ref<NSTimeZone>& from, const Ref<NSTimeZone>& to);
Date localDate(const Date& date);  // from UTC to the system's time zone
Date UTCDate(const Date& date);    // from the system's time zone to UTC

// Formats for data exchange, always in UTC.
Date dateFromStringWithISO8601TimePointFormat(const String& text);  // 2015-03-07T14:22:05Z
String stringWithISO8601TimePointFormat(const Date& date);
String stringWithISO8601TimePointMinimalFormat(const Date& date);  // 20150307T142205Z
