// Dates as texts and back, after a Unicode pattern.
#pragma once
#include "platform/Foundation/NSDateFormatter.h"

// The calling thread's own, made once for each format and locale. Without an identifier the device's locale holds.
Ref<NSDateFormatter> formatterWithDateFormatForLocaleIdentifier(const String& format, const String& identifier);

Date dateFromStringWithDateFormat(const String& text, const String& format);  // empty for an unreadable text
String stringFromDateWithDateFormat(const Date& date, const String& format);
