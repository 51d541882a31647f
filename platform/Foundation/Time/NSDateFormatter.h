// Converts dates to strings and back, with a Unicode pattern such as "dd MMMM yyyy" or in one of the locale's styles.
#pragma once
#include "platform/Foundation/Time/NSLocale.h"
#include "platform/Foundation/Time/NSTimeZone.h"

enum NSDateFormatterStyle : uint64_t {
  NSDateFormatterNoStyle,
  NSDateFormatterShortStyle,
  NSDateFormatterMediumStyle,
  NSDateFormatterLongStyle,
  NSDateFormatterFullStyle
};
enum NSDateFormatterBehavior : uint64_t { NSDateFormatterBehavior10_4 = 1040 };  // uses Unicode patterns

class NSDateFormatter : public NSObject {
  OBJECT(NSDateFormatter, NSObject)
  void init() override;  // with the current locale and the default time zone

  PROPERTY(NSDateFormatterBehavior, formatterBehavior, setFormatterBehavior)
  PROPERTY(String, dateFormat, setDateFormat, Copy)  // if it is null, the styles are used
  PROPERTY(NSDateFormatterStyle, dateStyle, setDateStyle)
  PROPERTY(NSDateFormatterStyle, timeStyle, setTimeStyle)
  PROPERTY(Ref<NSLocale>, locale, setLocale)
  PROPERTY(Ref<NSTimeZone>, timeZone, setTimeZone)

  String stringFromDate(const Date& date);
  // Returns null unless the whole string matches. Parts that the pattern doesn't contain are those of January 1st, 1970
  // at 0:00.
  Date dateFromString(const String& text);

 private:
  struct CachedFormat;
  CachedFormat& currentFormat();  // creates a new one if a property has changed
  std::shared_ptr<CachedFormat> cachedFormat_;
};
