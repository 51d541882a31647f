#include "platform/UIKit/Controls/UIDatePicker.h"

#include <algorithm>
#include <chrono>
#include <cmath>

#include "platform/Foundation/Time/NSCalendar.h"
#include "platform/Foundation/Time/NSDateFormatter.h"
#include "platform/UIKit/Device/SystemWords.h"

IMPLEMENT(UIDatePicker)

static constexpr int64_t lastYear = 9999;
static const auto firstDay = std::chrono::sys_days(std::chrono::year(1900) / 1 / 1);
static constexpr int64_t countOfDays = 300 * 365;

UIDatePicker::UIDatePicker() { date_ = NSDate::date(); }
void UIDatePicker::init(CGRect frame) {
  wheels_ = make<UIPickerView>(CGRect{{}, frame.size});
  UIControl::init(frame == CGRect() ? wheels_->frame() : frame);
  setOpaque(false);
  addSubview(wheels_);
  wheels_->setDelegate(this);
  chosenTime_ = localTimeOf(date_);
  setDatePickerMode(mode_);
}
void UIDatePicker::layoutSubviews() {
  UIControl::layoutSubviews();
  wheels_->setFrame(bounds());
}

// ---- date

UIDatePicker::LocalTime UIDatePicker::localTimeOf(const Ref<NSDate>& date) {
  auto parts = NSCalendar::currentCalendar()->componentsFromDate(date);
  auto seconds = date->timeIntervalSince1970();
  return {parts->year(),
          parts->month(),
          parts->day(),
          parts->hour(),
          parts->minute(),
          double(parts->second()) + (seconds - std::floor(seconds)),
          NSTimeZone::defaultTimeZone()->secondsFromGMTForDate(date)};
}
Ref<NSDate> UIDatePicker::dateFromLocalTime(const LocalTime& localTime) {
  auto parts = make<NSDateComponents>();
  parts->setYear(localTime.year);
  parts->setMonth(localTime.month);
  parts->setDay(localTime.day);
  parts->setHour(localTime.hour);
  parts->setMinute(localTime.minute);
  auto date = NSCalendar::currentCalendar()->dateFromComponents(parts);
  // When clocks go back, an hour occurs twice. The calendar returns one of the two, so this chooses the one with the
  // right offset from GMT.
  auto zone = NSTimeZone::defaultTimeZone();
  auto other = date->dateByAddingTimeInterval(double(zone->secondsFromGMTForDate(date) - localTime.secondsFromGMT));
  if (zone->secondsFromGMTForDate(other) == localTime.secondsFromGMT) date = other;
  return date->dateByAddingTimeInterval(localTime.second);
}

Ref<NSDate> UIDatePicker::date() const { return date_; }
void UIDatePicker::setDate(Ref<NSDate> date) { setDateAnimated(date, false); }
void UIDatePicker::setDateAnimated(const Ref<NSDate>& date, bool animated) {
  if (!date) return;
  chosenTime_ = localTimeOf(date);
  updateDateAndWheels(animated);
}
void UIDatePicker::updateDateAndWheels(bool animated) {
  change("date", [&] { date_ = nearestAllowedDate(dateFromLocalTime(chosenTime_)); });
  auto shown = localTimeOf(date_);
  for (size_t i = 0; i < parts_.size(); ++i)
    if (auto row = rowForTimePart(parts_[i], shown); row != wheels_->selectedRowInComponent(int64_t(i)))
      wheels_->selectRowInComponentAnimated(row, int64_t(i), animated);
}

Ref<NSDate> UIDatePicker::minimumDate() const { return minimumDate_; }
void UIDatePicker::setMinimumDate(Ref<NSDate> date) {
  change("minimumDate", [&] { minimumDate_ = date; });
  updateDateAndWheels(false);
}
Ref<NSDate> UIDatePicker::maximumDate() const { return maximumDate_; }
void UIDatePicker::setMaximumDate(Ref<NSDate> date) {
  change("maximumDate", [&] { maximumDate_ = date; });
  updateDateAndWheels(false);
}
int64_t UIDatePicker::minuteInterval() const { return minuteInterval_; }
void UIDatePicker::setMinuteInterval(int64_t minutes) {
  change("minuteInterval", [&] { minuteInterval_ = minutes > 0 && 60 % minutes == 0 ? minutes : 1; });
  wheels_->reloadAllComponents();
  updateDateAndWheels(false);
}

// Returns `date` moved into the limits. If the picker shows a time, the minute is rounded down to a multiple of
// `minuteInterval`, or up if the earlier time is before `minimumDate`. If neither is within the limits, the minute
// isn't rounded.
Ref<NSDate> UIDatePicker::nearestAllowedDate(const Ref<NSDate>& date) const {
  bool hasValidLimits = !minimumDate_ || !maximumDate_ || minimumDate_->compare(maximumDate_) <= 0;
  auto isEarly = [&](const Ref<NSDate>& d) { return hasValidLimits && minimumDate_ && d->compare(minimumDate_) < 0; };
  auto isLate = [&](const Ref<NSDate>& d) { return hasValidLimits && maximumDate_ && d->compare(maximumDate_) > 0; };
  auto nearest = isEarly(date) ? minimumDate_ : isLate(date) ? maximumDate_ : date;
  bool showsTime = mode_ != UIDatePickerModeDate;
  auto extraMinutes = showsTime ? localTimeOf(nearest).minute % minuteInterval_ : 0;
  if (!extraMinutes) return nearest;
  auto earlier = nearest->dateByAddingTimeInterval(-60.0 * double(extraMinutes));
  if (!isEarly(earlier)) return earlier;
  auto later = earlier->dateByAddingTimeInterval(60.0 * double(minuteInterval_));
  return isLate(later) ? nearest : later;
}

// ---- wheels

UIDatePickerMode UIDatePicker::datePickerMode() const { return mode_; }
void UIDatePicker::setDatePickerMode(UIDatePickerMode mode) {
  change("datePickerMode", [&] { mode_ = mode; });
  parts_ = timePartsOfMode(mode);
  wheels_->setDataSource(this);
  updateDateAndWheels(false);
}
std::vector<UIDatePicker::Part> UIDatePicker::timePartsOfMode(UIDatePickerMode mode) {
  if (mode == UIDatePickerModeDateAndTime) return {Part::AnyDay, Part::Hour, Part::Minute};
  if (mode != UIDatePickerModeDate) return {Part::Hour, Part::Minute};
  // The wheels have the order in which the user's language writes the parts of a date.
  auto formatter = make<NSDateFormatter>();
  formatter->setLocale(localeOfSystemWords());
  formatter->setDateStyle(NSDateFormatterShortStyle);
  auto sample = formatter->stringFromDate(dateFromLocalTime({2033, 11, 22, 12, 0}))->utf8();
  std::pair<size_t, Part> positions[] = {
      {sample.find("22"), Part::Day}, {sample.find("11"), Part::Month}, {sample.find("33"), Part::Year}};
  std::sort(std::begin(positions), std::end(positions));
  return {positions[0].second, positions[1].second, positions[2].second};
}

static std::chrono::sys_days dayOf(int64_t year, int64_t month, int64_t day) {
  return std::chrono::year(int(year)) / std::chrono::month(unsigned(month)) / std::chrono::day(unsigned(day));
}
int64_t UIDatePicker::pickerViewNumberOfRowsInComponent(Picker, int64_t component) {
  switch (parts_[size_t(component)]) {
    case Part::Year: return lastYear;
    case Part::Month: return 12;
    case Part::Day: return 31;
    case Part::AnyDay: return countOfDays;
    case Part::Hour: return 24;
    case Part::Minute: return 60 / minuteInterval_;
  }
  return 0;
}
int64_t UIDatePicker::rowForTimePart(Part part, const LocalTime& localTime) const {
  switch (part) {
    case Part::Year: return std::clamp<int64_t>(localTime.year, 1, lastYear) - 1;
    case Part::Month: return localTime.month - 1;
    case Part::Day: return localTime.day - 1;
    case Part::AnyDay:
      return std::clamp<int64_t>((dayOf(localTime.year, localTime.month, localTime.day) - firstDay).count(), 0,
                                 countOfDays - 1);
    case Part::Hour: return localTime.hour;
    case Part::Minute: return localTime.minute / minuteInterval_;
  }
  return 0;
}
void UIDatePicker::setTimePartFromRow(Part part, int64_t row, LocalTime& localTime) const {
  switch (part) {
    case Part::Year: localTime.year = row + 1; break;
    case Part::Month: localTime.month = row + 1; break;
    case Part::Day: localTime.day = row + 1; break;
    case Part::AnyDay: {
      std::chrono::year_month_day day(firstDay + std::chrono::days(row));
      localTime.year = int(day.year()), localTime.month = unsigned(day.month()), localTime.day = unsigned(day.day());
      break;
    }
    case Part::Hour: localTime.hour = row; break;
    case Part::Minute: localTime.minute = row * minuteInterval_; break;
  }
}
static int64_t lastDayOf(int64_t year, int64_t month) {
  using namespace std::chrono;
  return unsigned(
      year_month_day_last(std::chrono::year(int(year)), month_day_last(std::chrono::month(unsigned(month)))).day());
}
String UIDatePicker::pickerViewTitleForRowForComponent(Picker, int64_t row, int64_t component) {
  static constexpr const char* patterns[] = {"y", "LLLL", "d", "EEE d MMM", "HH", "mm"};  // in the order of `Part`
  auto part = parts_[size_t(component)];
  LocalTime localTime{2000, 1, 1, 12, 0};  // January has 31 days, so each row of the day wheel is valid
  setTimePartFromRow(part, row, localTime);
  auto formatter = make<NSDateFormatter>();
  formatter->setLocale(localeOfSystemWords());
  formatter->setDateFormat(patterns[size_t(part)]);
  return formatter->stringFromDate(dateFromLocalTime(localTime));
}

CGFloat UIDatePicker::pickerViewWidthForComponent(const Ref<UIPickerView>&, int64_t component) {
  auto part = parts_[size_t(component)];
  return part == Part::AnyDay ? bounds().size.width * 0.5 : part == Part::Month ? bounds().size.width * 0.45 : 0;
}
Ref<UIColor> UIDatePicker::textColor() const { return wheels_->textColor(); }
void UIDatePicker::setTextColor(Ref<UIColor> color) {
  change("textColor", [&] { wheels_->setTextColor(color); });
}

// Reads the rows of all wheels, not only of the one that was turned: others may still be turning, or a limit may have
// moved them. Parts without a wheel keep their values.
void UIDatePicker::pickerViewDidSelectRowInComponent(Picker, int64_t, int64_t) {
  for (size_t i = 0; i < parts_.size(); ++i)
    setTimePartFromRow(parts_[i], wheels_->selectedRowInComponent(int64_t(i)), chosenTime_);
  chosenTime_.secondsFromGMT = localTimeOf(date_).secondsFromGMT;
  chosenTime_.day = std::min(chosenTime_.day, lastDayOf(chosenTime_.year, chosenTime_.month));
  updateDateAndWheels(true);
  sendActionsForControlEvents(UIControlEventValueChanged);
}
