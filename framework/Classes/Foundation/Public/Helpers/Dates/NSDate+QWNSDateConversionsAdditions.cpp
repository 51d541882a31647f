/*
 * Converts between dates and text, and shifts dates between time zones. Conversions with a free
 * format go through a cache of formatters for each thread, and use the application's language
 * unless the caller names a locale. The ISO 8601 functions avoid both and build a formatter with a
 * fixed locale and UTC, so their text doesn't depend on the user's settings.
 */
#include <unordered_map>

#include "framework/Classes/Foundation/Public/Helpers/Dates/NSDate+QWNSDateConversionsAdditions.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"

// The returned formatter is the cached one, so a caller that changes it also changes later
// conversions with the same format and locale on this thread. `format` must not be null. A null
// identifier selects the current locale of the user.
Ref<NSDateFormatter> formatterWithDateFormatForLocaleIdentifier(const String& format, const String& identifier) {
  // One cache for each thread means that no lock is needed, and that two threads don't share a
  // formatter from it.
  thread_local std::unordered_map<std::string, Ref<NSDateFormatter>> formatters;
  auto locale = identifier ? make<NSLocale>(identifier) : NSLocale::currentLocale();
  // The check must come before the lookup, because clearing the map later would destroy the entry
  // that `formatter` refers to. It also keeps the map from growing beyond 50 entries.
  if (formatters.size() == 50)
    formatters.clear();  // an application has few formats, but data from outside may contain any number
  // For a new key, the lookup inserts a null entry, which is filled through the reference.
  auto& formatter = formatters[format->utf8() + "-" + locale->localeIdentifier()->utf8()];
  if (!formatter) {
    formatter = make<NSDateFormatter>();
    formatter->setDateFormat(format);
    formatter->setLocale(locale);
  }
  return formatter;
}

static String currentLanguage() { return QWLocalizationManager::sharedManager()->language(); }

Date dateFromStringWithDateFormat(const String& text, const String& format) {
  return dateFromStringWithDateFormatForLocaleIdentifier(text, format, currentLanguage());
}
Date dateFromStringWithDateFormatForLocaleIdentifier(const String& text, const String& format,
                                                     const String& identifier) {
  return formatterWithDateFormatForLocaleIdentifier(format, identifier)->dateFromString(text);
}
String stringFromDateWithDateFormat(const Date& date, const String& format) {
  return stringFromDateWithDateFormatForLocaleIdentifier(date, format, currentLanguage());
}
String stringFromDateWithDateFormatForLocaleIdentifier(const Date& date, const String& format,
                                                       const String& identifier) {
  return formatterWithDateFormatForLocaleIdentifier(format, identifier)->stringFromDate(date);
}
String stringWithDateStyleAndTimeStyle(const Date& date, NSDateFormatterStyle dateStyle,
                                       NSDateFormatterStyle timeStyle) {
  // This formatter isn't taken from the cache, whose keys consist of a format and a locale, not of
  // styles. No locale is set either, so the application's language isn't applied here.
  auto formatter = make<NSDateFormatter>();
  formatter->setDateStyle(dateStyle);
  formatter->setTimeStyle(timeStyle);
  return formatter->stringFromDate(date);
}

static int64_t secondsFromUTC(const Ref<NSTimeZone>& zone, const Date& date) {
  return zone ? zone->secondsFromGMTForDate(date) : 0;  // null for an unknown name, which may come from outside
}
// The result is another point in time, not the same one in another zone. From UTC to a zone two
// hours ahead, 7200 - 0 seconds are added, so 12:00 becomes 14:00. Both offsets are those that
// apply at the unshifted date, and a null zone counts as UTC.
Date dateFromTimeZoneToTimeZone(const Date& date, const Ref<NSTimeZone>& from, const Ref<NSTimeZone>& to) {
  if (!date) return {};
  return date->dateByAddingTimeInterval(double(secondsFromUTC(to, date) - secondsFromUTC(from, date)));
}
static Ref<NSTimeZone> UTC() { return NSTimeZone::timeZoneWithName("UTC"); }
Date localDate(const Date& date) { return dateFromTimeZoneToTimeZone(date, UTC(), NSTimeZone::systemTimeZone()); }
Date UTCDate(const Date& date) { return dateFromTimeZoneToTimeZone(date, NSTimeZone::systemTimeZone(), UTC()); }

static Ref<NSDateFormatter> utcFormatter(const char* format) {
  auto formatter = make<NSDateFormatter>();
  formatter->setLocale(make<NSLocale>("en_US"));
  // The Z in the formats is quoted, so it is plain text and doesn't select a zone. Without this
  // line, local times would be labelled as UTC.
  formatter->setTimeZone(UTC());
  formatter->setDateFormat(format);
  return formatter;
}
static constexpr char timePoint[] = "yyyy-MM-dd'T'HH:mm:ss'Z'";
// Checks the text by a round trip: it is accepted only if formatting the parsed date gives exactly
// the same characters. 2015-3-7T14:22:05Z gives null, because the format writes month and day with
// two digits.
Date dateFromStringWithISO8601TimePointFormat(const String& text) {
  auto formatter = utcFormatter(timePoint);
  auto date = formatter->dateFromString(text);
  // The formatter also accepts other forms, such as 15-03-07T14:22:05.
  return equal(formatter->stringFromDate(date), text) ? date : nullptr;
}
String stringWithISO8601TimePointFormat(const Date& date) { return utcFormatter(timePoint)->stringFromDate(date); }
String stringWithISO8601TimePointMinimalFormat(const Date& date) {
  // The same point in time without separators, such as 20150307T142205Z.
  return utcFormatter("yyyyMMdd'T'HHmmss'Z'")->stringFromDate(date);
}
