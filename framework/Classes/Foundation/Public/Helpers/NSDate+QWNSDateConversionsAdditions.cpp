#include <unordered_map>

#include "framework/Classes/Foundation/Public/Helpers/NSDate+QWNSDateConversionsAdditions.h"

Ref<NSDateFormatter> formatterWithDateFormatForLocaleIdentifier(const String& format, const String& identifier) {
  thread_local std::unordered_map<std::string, Ref<NSDateFormatter>> formatters;
  auto locale = identifier ? make<NSLocale>(identifier) : NSLocale::currentLocale();
  auto& formatter = formatters[format->utf8() + "-" + locale->localeIdentifier()->utf8()];
  if (!formatter) {
    formatter = make<NSDateFormatter>();
    formatter->setDateFormat(format);
    formatter->setLocale(locale);
  }
  return formatter;
}

Date dateFromStringWithDateFormat(const String& text, const String& format) {
  return formatterWithDateFormatForLocaleIdentifier(format, {})->dateFromString(text);
}
String stringFromDateWithDateFormat(const Date& date, const String& format) {
  return formatterWithDateFormatForLocaleIdentifier(format, {})->stringFromDate(date);
}
