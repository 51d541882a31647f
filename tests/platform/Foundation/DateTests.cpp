/*
 * Checks date formatting and parsing, time zones, calendar arithmetic and number parsing against
 * fixed texts and Unix seconds. Formatters get an explicit locale and zone, so results do not
 * depend on the machine's settings. The calendar is given no zone and follows the program's
 * default, so its tests set that default and give their formatter the same zone.
 */
#include <gtest/gtest.h>

#include "platform/Foundation/Text/NSNumberFormatter.h"
#include "platform/Foundation/Time/NSCalendar.h"
#include "platform/Foundation/Time/NSDateFormatter.h"

namespace {

// The pattern may be null, as in the test that selects date and time styles instead.
Ref<NSDateFormatter> formatter(const char* pattern, const char* locale = "en_US", const char* zone = "UTC") {
  auto f = make<NSDateFormatter>();
  f->setDateFormat(pattern);
  f->setLocale(make<NSLocale>(locale));
  f->setTimeZone(NSTimeZone::timeZoneWithName(zone));
  return f;
}
constexpr double afternoon = 1425738125;  // 7 March 2015, 14:22:05 UTC

struct InZone {  // sets the program's time zone for the duration of a test
  // The destructor clears the default instead of restoring an earlier one, so these guards may
  // follow one another but not nest.
  explicit InZone(const char* name) { NSTimeZone::setDefaultTimeZone(NSTimeZone::timeZoneWithName(name)); }
  ~InZone() { NSTimeZone::setDefaultTimeZone({}); }
};

TEST(DateFormatter, WritesAndReadsPatterns) {
  struct Case {
    const char *pattern, *locale, *zone, *text;
    double seconds;
  };
  // A pattern without a time reads as midnight in the formatter's zone: 7 March in Montreal, at
  // UTC-5, is 1425686400 + 18000 = 1425704400. With GMT+2, 14:22 UTC is written as 16:22.
  for (auto& c : {Case{"dd MMMM yyyy", "en_US", "UTC", "07 March 2015", 1425686400},
                  {"dd MMMM yyyy", "fr", "UTC", "07 mars 2015", 1425686400},
                  {"yyyy-MM-dd'T'HH:mm:ss'Z'", "en_US", "UTC", "2015-03-07T14:22:05Z", afternoon},
                  {"yyyyMMddHHmmss", "en_US", "GMT+2", "20150307162205", afternoon},
                  {"yyyy-d-M", "fr_CA", "America/Montreal", "2015-7-3", 1425704400}}) {
    auto f = formatter(c.pattern, c.locale, c.zone);
    EXPECT_EQ(f->stringFromDate(make<NSDate>(c.seconds))->utf8(), c.text);
    auto date = f->dateFromString(c.text);
    ASSERT_TRUE(date) << c.text;
    EXPECT_EQ(date->timeIntervalSince1970(), c.seconds) << c.text;
  }
}

TEST(DateFormatter, RejectsOtherText) {
  auto iso = formatter("yyyy-MM-dd'T'HH:mm:ss'Z'");
  // Dates do not roll over: 30 February is refused, not read as 2 March. The trailing dot shows
  // that the whole text has to match.
  for (auto text : {"2015-03-07T14:22:05+01:00", "20150307T142205Z", "2015-02-30T14:22:05Z", "2015-03-07T14:22:05Z.",
                    "2015-03-07T25:22:05Z", "", "soon"})
    EXPECT_FALSE(iso->dateFromString(text)) << text;
  EXPECT_FALSE(formatter("yyyy")->dateFromString(std::string(1'000'000, '1')));  // must not take long
}

TEST(DateFormatter, ReadsSkippedTimesAsTheFirstValidMoment) {
  auto f = formatter("yyyy-MM-dd", "pt_BR", "America/Sao_Paulo");
  auto date = f->dateFromString("2015-10-18");  // summer time began at midnight, so this day has no 00:00
  ASSERT_TRUE(date);
  // This is 03:00 UTC, when clocks jumped from 00:00 at UTC-3 to 01:00 at UTC-2.
  EXPECT_EQ(date->timeIntervalSince1970(), 1445137200);
  // The tolerance for a skipped hour does not extend to a day that no month has.
  EXPECT_FALSE(f->dateFromString("2015-10-32"));
}

TEST(DateFormatter, UsesTheStylesOfItsLocale) {
  auto f = formatter(nullptr, "en_GB");
  f->setDateStyle(NSDateFormatterLongStyle);
  EXPECT_EQ(f->stringFromDate(make<NSDate>(afternoon))->utf8(), "7 March 2015");
  f->setLocale(make<NSLocale>("fr"));
  EXPECT_EQ(f->stringFromDate(make<NSDate>(afternoon))->utf8(), "7 mars 2015");
  f->setDateStyle(NSDateFormatterNoStyle);
  f->setTimeStyle(NSDateFormatterShortStyle);
  EXPECT_EQ(f->stringFromDate(make<NSDate>(afternoon))->utf8(), "14:22");
  // With both styles off and no pattern, the result is an empty text, not a null one.
  f->setTimeStyle(NSDateFormatterNoStyle);
  EXPECT_EQ(f->stringFromDate(make<NSDate>(afternoon))->utf8(), "");
}

TEST(TimeZone, IsFoundByNameAndDefaultsToTheSystemTimeZone) {
  EXPECT_FALSE(NSTimeZone::timeZoneWithName("Somewhere/Else"));
  auto paris = NSTimeZone::timeZoneWithName("Europe/Paris");
  EXPECT_EQ(paris->secondsFromGMTForDate(make<NSDate>(afternoon)), 3600);
  // 100 days later is 15 June, in summer time, so the offset depends on the date asked about.
  EXPECT_EQ(paris->secondsFromGMTForDate(make<NSDate>(afternoon + 100 * 86400)), 7200);
  // Has to come before the guard below, which replaces the default.
  EXPECT_TRUE(equal(NSTimeZone::defaultTimeZone(), NSTimeZone::systemTimeZone()));
  InZone montreal("America/Montreal");
  EXPECT_EQ(NSTimeZone::defaultTimeZone()->name()->utf8(), "America/Montreal");
}

TEST(Calendar, AddsAcrossMonthsYearsAndSummerTime) {
  InZone paris("Europe/Paris");
  auto f = formatter("yyyy-MM-dd HH:mm", "en_US", "Europe/Paris");
  struct Case {
    const char* from;
    int years, weeks, days;
    const char* to;
  };
  // A year after 29 February is clamped to 28 February. The last case spans the start of summer
  // time, so only 23 hours pass; adding 86400 seconds would give 11:00.
  for (auto& c : {Case{"2016-03-01 10:00", 0, 0, -1, "2016-02-29 10:00"},
                  {"2016-02-29 10:00", 1, 0, 0, "2017-02-28 10:00"},
                  {"2015-12-30 10:00", 0, 1, 0, "2016-01-06 10:00"},
                  {"2015-03-28 10:00", 0, 0, 1, "2015-03-29 10:00"}}) {
    auto step = make<NSDateComponents>();
    step->setYear(c.years);
    step->setWeek(c.weeks);
    step->setDay(c.days);
    auto to = NSCalendar::currentCalendar()->dateByAddingComponentsToDate(step, f->dateFromString(c.from));
    EXPECT_EQ(f->stringFromDate(to)->utf8(), c.to);
  }
}

TEST(Calendar, ConvertsBetweenDatesAndComponents) {
  // Fetched once, before any zone is set, so it has to follow later changes of the default.
  // Kiritimati is at UTC+14, where 00:00 on 1 January is still 31 December in UTC.
  auto calendar = NSCalendar::currentCalendar();
  for (auto zone : {"Pacific/Kiritimati", "America/Sao_Paulo", "Pacific/Chatham"}) {
    InZone defaultZone(zone);
    auto f = formatter("yyyy-MM-dd HH:mm", "en_US", zone);
    auto componentsOf = [&](const char* date) { return calendar->componentsFromDate(f->dateFromString(date)); };
    EXPECT_EQ(componentsOf("2015-12-31 23:59")->year(), 2015);
    EXPECT_EQ(componentsOf("2015-12-31 23:59")->month(), 12);
    EXPECT_EQ(componentsOf("2016-01-01 00:00")->month(), 1);
    // The day and time are left unset and count as the first of the month at 00:00.
    auto month = make<NSDateComponents>();
    month->setYear(2016);
    month->setMonth(2);
    EXPECT_EQ(f->stringFromDate(calendar->dateFromComponents(month))->utf8(), "2016-02-01 00:00") << zone;
  }
}

TEST(NumberFormatter, ReadsCompleteTextsOnly) {
  auto f = make<NSNumberFormatter>();
  f->setLocale(make<NSLocale>("en_US"));
  // Too large for 32 bits, so a narrower integer would lose digits.
  EXPECT_TRUE(equal(f->numberFromString("1234567890123"), box(1234567890123)));
  EXPECT_TRUE(equal(f->numberFromString("-0.5"), box(-0.5)));
  // The comma is refused here but is the decimal separator in French, where the same text reads as
  // 1.5 below.
  for (auto text : {"1,5", "1.5 km", "", "one", "1.2.3"}) EXPECT_FALSE(f->numberFromString(text)) << text;
  EXPECT_FALSE(f->numberFromString(std::string(1'000'000, '1')));  // must not take long
  f->setLocale(make<NSLocale>("fr"));
  EXPECT_TRUE(equal(f->numberFromString("1,5"), box(1.5)));
}

}  // namespace
