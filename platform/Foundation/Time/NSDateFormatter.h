// Writes dates as texts and reads them, after a Unicode pattern (dd MMMM yyyy) or in one of the locale's styles.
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
enum NSDateFormatterBehavior : uint64_t { NSDateFormatterBehavior10_4 = 1040 };  // the one with Unicode patterns

class NSDateFormatter : public NSObject {
  OBJECT(NSDateFormatter, NSObject)
  void init() override;  // with the current locale and the default time zone of this moment

  PROPERTY(NSDateFormatterBehavior, formatterBehavior, setFormatterBehavior)
  PROPERTY(String, dateFormat, setDateFormat, Copy)  // where there is none, the styles hold
  PROPERTY(NSDateFormatterStyle, dateStyle, setDateStyle)
  PROPERTY(NSDateFormatterStyle, timeStyle, setTimeStyle)
  PROPERTY(Ref<NSLocale>, locale, setLocale)
  PROPERTY(Ref<NSTimeZone>, timeZone, setTimeZone)

  String stringFromDate(const Date& date);
  // Empty unless the whole text follows the pattern. Parts that the pattern leaves out are 0.
  Date dateFromString(const String& text);

 private:
  struct CachedFormat;
  CachedFormat& currentFormat();  // after the present properties
  std::shared_ptr<CachedFormat> cachedFormat_;
};
