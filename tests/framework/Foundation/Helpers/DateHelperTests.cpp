/*
 * Checks calendar arithmetic, comparisons and text conversions of dates against known instants.
 * Two short helpers turn text into dates and back using the default time zone, so they are called
 * inside inZone, which sets that zone, runs the body on a new thread and then clears the setting.
 * The default zone, the language and TZ are shared by the whole process, so tests that change them
 * reset them before they end.
 */
#include <gtest/gtest.h>

#include <thread>

#include "framework/Classes/Foundation/Public/Helpers/Dates/NSDate+NSDateCalculationsAdditions.h"
#include "framework/Classes/Foundation/Public/Helpers/Dates/NSDate+QWNSDateConversionsAdditions.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"
#include "tests/Environment.h"

namespace {

constexpr char preciseFormat[] = "yyyy-MM-dd HH:mm:ss";

// Formatters keep the time zone in which they were created, so each zone gets a thread with formatters of its own.
void inZone(const char* name, std::function<void()> run) {
  NSTimeZone::setDefaultTimeZone(NSTimeZone::timeZoneWithName(name));
  // Joined before the zone is cleared, since the body needs it until its end.
  std::thread(run).join();
  NSTimeZone::setDefaultTimeZone(nullptr);
}
Date at(const char* text) { return dateFromStringWithDateFormat(text, preciseFormat); }
std::string text(const Date& date) { return stringWithDateFormat(date, preciseFormat)->utf8(); }

TEST(DateCalculations, FollowTheCalendar) {
  inZone("Europe/Paris", [] {
    auto date = at("2016-03-01 14:22:05");
    // 2016 is a leap year, so the day before is February 29. The time of day has to survive each
    // step.
    EXPECT_EQ(text(dateAtYesterday(date)), "2016-02-29 14:22:05");
    EXPECT_EQ(text(dateAtTomorrow(date)), "2016-03-02 14:22:05");
    EXPECT_EQ(text(dateAtLastWeek(date)), "2016-02-23 14:22:05");
    EXPECT_EQ(text(dateAtNextWeek(date)), "2016-03-08 14:22:05");
    EXPECT_EQ(text(dateByAdvancingYears(date, -1)), "2015-03-01 14:22:05");
    EXPECT_EQ(text(dateAtBeginningOfDay(date)), "2016-03-01 00:00:00");
    // Fractions are ignored: half a second past midnight still counts as the beginning, a full
    // second doesn't.
    EXPECT_TRUE(isAtBeginningOfDay(dateAtBeginningOfDay(date)->dateByAddingTimeInterval(0.5)));
    EXPECT_FALSE(isAtBeginningOfDay(dateAtBeginningOfDay(date)->dateByAddingTimeInterval(1)));
  });
  inZone("America/Sao_Paulo", [] {  // this day started at 1:00 there
    EXPECT_EQ(text(dateAtBeginningOfDay(at("2015-10-18 14:00:00"))), "2015-10-18 01:00:00");
  });
  inZone("America/Havana", [] {  // the first hour of this day occurred twice there
    // The first of the two midnights. Half an hour later it is 0:30 for the first time, 1.5 hours
    // later 0:30 again, and both must lead back here.
    auto midnight = make<NSDate>(1446350400);
    for (double hours : {0.5, 1.5, 12.0})
      EXPECT_TRUE(equal(dateAtBeginningOfDay(midnight->dateByAddingTimeInterval(hours * 3600)), midnight)) << hours;
  });
  auto precise = make<NSDate>(1425738125.123456);
  // The year from March 2015 to March 2016 contains February 29, hence 366 days. The fraction of a
  // second must be kept.
  EXPECT_NEAR(dateByAdvancingYears(precise, 1)->timeIntervalSinceDate(precise), 366 * 86400, 1e-6);
}

TEST(DateCalculations, FindTheStartOfADayInEachLanguage) {
  auto manager = QWLocalizationManager::sharedManager();
  auto language = manager->language();
  inZone("UTC", [&] {
    // These locales bring other calendars or digits, which must not affect the result: 14:22:05 is
    // 51725 seconds, and 1425738125 - 51725 = 1425686400.
    for (auto other : {"ar", "fa", "th", "ja_JP@calendar=japanese"}) {
      manager->setLanguage(other);
      auto day = dateAtBeginningOfDay(make<NSDate>(1425738125));
      EXPECT_TRUE(equal(day, make<NSDate>(1425686400)) && isAtBeginningOfDay(day)) << other;
    }
  });
  manager->setLanguage(language);
}

TEST(DateCalculations, CompareStrictly) {
  // The dates are 5400 seconds apart, which is 1.5 hours.
  auto early = make<NSDate>(1000), late = make<NSDate>(6400);
  EXPECT_TRUE(isBefore(early, late));
  EXPECT_FALSE(isBefore(early, early));
  EXPECT_TRUE(isBetweenDateAndDate(make<NSDate>(1001), early, late));
  // Both ends are excluded.
  EXPECT_FALSE(isBetweenDateAndDate(early, early, late) || isBetweenDateAndDate(late, early, late));
  EXPECT_EQ(timeIntervalSinceDateInHours(late, early), 1.5);
  EXPECT_EQ(timeIntervalSinceDateInHours(early, late), -1.5);
  EXPECT_FALSE(isBefore(nullptr, late) || isBefore(early, nullptr) || dateAtTomorrow(nullptr));
}

TEST(DateConversions, KeepAFormatterForEachThreadFormatAndLocale) {
  auto formatter = [](const char* locale) { return formatterWithDateFormatForLocaleIdentifier("yyyy", locale); };
  auto fr = formatter("fr");
  EXPECT_EQ(fr, formatter("fr"));
  EXPECT_FALSE(fr == formatter("en"));
  // A null locale stands for the current one and shares its formatter.
  EXPECT_EQ(formatter(nullptr), formatter(NSLocale::currentLocale()->localeIdentifier()->utf8().c_str()));
  // The outer thread still holds fr, so a new formatter can't appear at the same address and pass
  // for it.
  std::thread([&] { EXPECT_FALSE(fr == formatter("fr")); }).join();
  EXPECT_TRUE(equal(stringWithDateFormatForLocaleIdentifier(make<NSDate>(1425738125), "MMMM", "fr"), "mars"));
  EXPECT_FALSE(dateFromStringWithDateFormat("soon", "yyyy"));
}

TEST(DateConversions, ShiftBetweenZones) {
  std::optional<EnvironmentVariable> zone;
  zone.emplace("TZ", "Etc/GMT-2");  // two hours ahead of UTC
  // Makes the system time zone be determined again, now from the changed TZ.
  NSTimeZone::resetSystemTimeZone();
  auto date = make<NSDate>(1425738125);
  // These functions move the instant itself by the zone's offset, in opposite directions.
  EXPECT_EQ(localDate(date)->timeIntervalSinceDate(date), 7200);
  EXPECT_EQ(UTCDate(date)->timeIntervalSinceDate(date), -7200);
  auto unknown = NSTimeZone::timeZoneWithName("Somewhere/Else");
  // An unknown source zone counts as UTC, so the result is the same as for localDate.
  EXPECT_TRUE(equal(dateFromTimeZoneToTimeZone(date, unknown, NSTimeZone::systemTimeZone()), localDate(date)));
  // The variable has to end before the zone is determined again, or the system zone would still
  // come from the test's TZ.
  zone.reset();
  NSTimeZone::resetSystemTimeZone();
}

TEST(DateConversions, UseISO8601InUTC) {
  // Tokyo is nine hours ahead, so using the default zone by mistake would give 23:22:05.
  inZone("Asia/Tokyo", [] {
    auto date = make<NSDate>(1425738125);
    EXPECT_TRUE(equal(stringWithISO8601TimePointFormat(date), "2015-03-07T14:22:05Z"));
    EXPECT_TRUE(equal(stringWithISO8601TimePointMinimalFormat(date), "20150307T142205Z"));
    EXPECT_TRUE(equal(dateFromStringWithISO8601TimePointFormat("2015-03-07T14:22:05Z"), date));
    // Only the exact form with a final Z is read. An offset, the minimal form, a missing Z, a
    // short year, a leading space and empty text give null.
    for (auto other : {"2015-03-07T14:22:05+01:00", "20150307T142205Z", "2015-03-07T14:22:05", "15-03-07T14:22:05Z",
                       " 2015-03-07T14:22:05Z", ""})
      EXPECT_FALSE(dateFromStringWithISO8601TimePointFormat(other)) << other;
  });
}

}  // namespace
