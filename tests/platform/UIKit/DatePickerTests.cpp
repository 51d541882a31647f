/*
 * Drives a date picker through its wheels, mostly by title, and compares the resulting date with
 * an expected text or moment. Each test sets a mode first, since the mode decides which wheels
 * exist, then a date, then turns wheels. The texts are read and written in the Paris time zone,
 * whose clock changes supply the days with a missing or a doubled hour.
 */
#include <gtest/gtest.h>

#include "platform/Foundation/Time/NSDateFormatter.h"
#include "platform/UIKit/Controls/UIDatePicker.h"
#include "platform/UIKit/Device/SystemWords.h"
#include "tests/Finger.h"

namespace {

class DatePickers : public testing::Test, protected Screen {
 protected:
  DatePickers() {
    NSTimeZone::setDefaultTimeZone(NSTimeZone::timeZoneWithName("Europe/Paris"));
    window->addSubview(picker);
  }
  // The zone is global state, so it is cleared again for tests that run later.
  ~DatePickers() override { NSTimeZone::setDefaultTimeZone({}); }

  Date at(const char* text) { return formatter()->dateFromString(text); }
  std::string shownDate() { return formatter()->stringFromDate(picker->date())->utf8(); }
  static Ref<NSDateFormatter> formatter() {
    auto f = make<NSDateFormatter>();
    f->setDateFormat("yyyy-MM-dd HH:mm:ss");
    return f;
  }
  // Selecting a row from code doesn't notify the delegate, so the picker's own delegate method is
  // called by hand, as if a finger had turned the wheel. The first row with the title is used.
  void turn(int64_t wheel, const char* title) {
    auto wheels = as<UIPickerView>(picker->subviews()->firstObject());
    for (int64_t row = 0; row < wheels->numberOfRowsInComponent(wheel); ++row)
      if (picker->pickerViewTitleForRowForComponent(wheels, row, wheel)->utf8() == title) {
        wheels->selectRowInComponentAnimated(row, wheel, false);
        return picker->pickerViewDidSelectRowInComponent(wheels, row, wheel);
      }
    FAIL() << "no row " << title;
  }

  Ref<UIDatePicker> picker = make<UIDatePicker>();
};

TEST_F(DatePickers, ChangeOnlyThePartOfTheTurnedWheel) {
  picker->setDatePickerMode(UIDatePickerModeDate);  // the wheels are month, day, year
  picker->setDate(at("2015-01-31 02:30:15"));
  turn(0, "February");
  // February 2015 has 28 days, so day 31 becomes 28 while the time stays.
  EXPECT_EQ(shownDate(), "2015-02-28 02:30:15");
  turn(0, "March");
  turn(1, "29");
  EXPECT_EQ(shownDate(), "2015-03-29 03:30:15") << "this day has no 2:30";
  turn(1, "30");
  // The picker can't derive this from the 3:30 it showed before. It must remember the 2:30 that
  // was set.
  EXPECT_EQ(shownDate(), "2015-03-30 02:30:15") << "the next day has a 2:30 again";
  turn(2, "2016");
  EXPECT_EQ(shownDate(), "2016-03-30 02:30:15");

  picker->setDatePickerMode(UIDatePickerModeTime);
  turn(0, "22");
  turn(1, "05");
  EXPECT_EQ(shownDate(), "2016-03-30 22:05:15");
}

TEST_F(DatePickers, KeepASelectionWhileAnotherWheelTurns) {
  picker->setDatePickerMode(UIDatePickerModeDate);  // the wheels are month, day, year
  picker->setDate(at("2015-04-01 12:00:00"));
  finger.drag({60, 110}, {60, 76}, 0.05);
  finger.drag({290, 76}, {290, 110}, 0.05);
  clock.step(3);
  // The year comes first and numbers are padded, so texts compare like dates: "2014-…" sorts
  // before "2015", but any date in 2015 sorts after it. Both wheels must have moved, the year back
  // and the month on to May or later.
  EXPECT_LT(shownDate(), "2015");
  EXPECT_GT(shownDate().substr(5), "05");
}

TEST_F(DatePickers, UseTheLanguageOfTheProgram) {
  // The language decides the order of the wheels too, so it is set before the mode. It outlives
  // the test unless it is reset at the end.
  setLanguageOfSystemWords("fr");
  picker->setDatePickerMode(UIDatePickerModeDate);  // the wheels are day, month, year
  picker->setDate(at("2015-01-31 02:30:15"));
  turn(1, "août");
  EXPECT_EQ(shownDate(), "2015-08-31 02:30:15");
  setLanguageOfSystemWords({});
}

TEST_F(DatePickers, KeepToLimitsAndMinuteIntervals) {
  auto early = at("2015-04-01 10:07:00"), late = at("2015-04-01 18:00:00");
  // With a step of 15, turning to 10:00 falls below the minimum of 10:07, and the next multiple of
  // 15 is 10:15. In the reversed case the minimum lies after the maximum, and then neither limit
  // applies, so 23:45 stays.
  const struct {
    const char *set, *hour, *minute;
    int64_t step;
    bool reversed;
    const char* expected;
  } cases[] = {
      {"2015-04-01 12:20:00", "10", "00", 1, false, "2015-04-01 10:07:00"},
      {"2015-04-01 12:20:00", "10", "00", 15, false, "2015-04-01 10:15:00"},
      {"2015-04-01 12:20:00", "23", "45", 15, false, "2015-04-01 18:00:00"},
      {"2015-04-01 12:20:00", "23", "45", 15, true, "2015-04-01 23:45:00"},
      {"2015-04-01 12:20:00", "13", "07", 7, false, "2015-04-01 13:07:00"},  // ignored, as 7 doesn't divide 60
      {"2015-04-01 12:20:00", "13", "07", 0, false, "2015-04-01 13:07:00"},
  };
  picker->setDatePickerMode(UIDatePickerModeTime);
  for (auto& c : cases) {
    picker->setMinimumDate(c.reversed ? late : early);
    picker->setMaximumDate(c.reversed ? early : late);
    picker->setMinuteInterval(c.step);
    picker->setDate(at(c.set));
    turn(0, c.hour);
    turn(1, c.minute);
    EXPECT_EQ(shownDate(), c.expected) << c.step;
  }
  // This date lies before the minimum left by the last case. It can only reappear below if the
  // picker keeps the date it was given and doesn't overwrite it with the limit.
  picker->setDate(at("2015-03-01 12:00:00"));
  picker->setMinimumDate(nullptr);
  picker->setMaximumDate(nullptr);
  EXPECT_EQ(shownDate(), "2015-03-01 12:00:00") << "a removed limit must have no effect";
}

TEST_F(DatePickers, DistinguishHoursThatOccurTwice) {
  auto shownInGMT = [&] { return picker->date()->description()->utf8(); };
  for (auto hour : {"00", "01"}) {  // half past two occurs twice when clocks are set back
    // The number is 00:30 GMT on 25 October 2026, and "01" adds an hour. Both moments read 2:30 in
    // Paris, so only a comparison in GMT tells them apart. The quarter of a second shows whether
    // the date is kept exactly.
    auto set = NSDate::dateWithTimeIntervalSince1970(1792888200 + 3600 * (hour[1] - '0') + 0.25);
    picker->setDatePickerMode(UIDatePickerModeTime);
    picker->setDate(set);
    EXPECT_TRUE(equal(picker->date(), set)) << hour;
    picker->setMaximumDate(at("2030-01-01 00:00:00"));
    EXPECT_TRUE(equal(picker->date(), set)) << hour;
    turn(1, "45");
    EXPECT_EQ(shownInGMT(), std::string("2026-10-25 ") + hour + ":45:00 +0000");
  }
  picker->setMinimumDate(picker->date());  // the second 2:45 of that day
  // Half past midnight is below the minimum, so the picker stands at the second 2:45. Had the
  // minutes changed the date that was set, 0:50 would be raised to the minimum and give 01:45 GMT.
  picker->setDate(at("2026-10-25 00:30:00"));
  turn(1, "50");
  EXPECT_EQ(shownInGMT(), "2026-10-25 01:50:00 +0000") << "the minutes must apply to the minimum date";
}

}  // namespace
