// Wheels for choosing a date, a time or both. Parts that have no wheel, such as the time in date mode, keep their
// values.
#pragma once
#include "platform/Foundation/Time/NSDate.h"
#include "platform/UIKit/Controls/UIControl.h"
#include "platform/UIKit/Controls/UIPickerView.h"

enum UIDatePickerMode : int64_t {
  UIDatePickerModeTime,
  UIDatePickerModeDate,
  UIDatePickerModeDateAndTime,
  UIDatePickerModeCountDownTimer
};

class UIDatePicker : public UIControl, public UIPickerViewDataSource, public UIPickerViewDelegate {
  OBJECT(UIDatePicker, UIControl)
  UIDatePicker();
  void init(CGRect frame) override;

  ACCESSORS(UIDatePickerMode, datePickerMode, setDatePickerMode)
  ACCESSORS(Ref<NSDate>, date, setDate)  // setting it sends no event
  void setDateAnimated(const Ref<NSDate>& date, bool animated);

  // The limits and the minute interval also apply to dates that are set by the program. Limits in the wrong order are
  // ignored, and an interval that doesn't divide 60 becomes 1.
  ACCESSORS(Ref<NSDate>, minimumDate, setMinimumDate)
  ACCESSORS(Ref<NSDate>, maximumDate, setMaximumDate)
  ACCESSORS(int64_t, minuteInterval, setMinuteInterval)

  ACCESSORS(Ref<UIColor>, textColor, setTextColor)

  CGSize sizeThatFits(CGSize size) const override { return wheels_->sizeThatFits(size); }
  void layoutSubviews() override;
  int64_t numberOfComponentsInPickerView(Picker) override { return int64_t(parts_.size()); }
  int64_t pickerViewNumberOfRowsInComponent(Picker, int64_t component) override;
  String pickerViewTitleForRowForComponent(Picker, int64_t row, int64_t component) override;
  CGFloat pickerViewWidthForComponent(const Ref<UIPickerView>&, int64_t component) override;
  void pickerViewDidSelectRowInComponent(Picker, int64_t row, int64_t component) override;

 private:
  enum class Part { Year, Month, Day, AnyDay, Hour, Minute };
  struct LocalTime {  // date and time in the local time zone
    int64_t year, month, day, hour, minute;
    NSTimeInterval second = 0;
    int64_t secondsFromGMT = 0;  // distinguishes the two hours with the same number when clocks go back
  };
  static LocalTime localTimeOf(const Ref<NSDate>& date);
  static Ref<NSDate> dateFromLocalTime(const LocalTime& localTime);
  static std::vector<Part> timePartsOfMode(UIDatePickerMode mode);
  int64_t rowForTimePart(Part part, const LocalTime& localTime) const;
  void setTimePartFromRow(Part part, int64_t row, LocalTime& localTime) const;

  Ref<NSDate> nearestAllowedDate(const Ref<NSDate>& date) const;
  void updateDateAndWheels(bool animated);

  Ref<UIPickerView> wheels_;
  std::vector<Part> parts_;
  UIDatePickerMode mode_ = UIDatePickerModeDateAndTime;
  Ref<NSDate> date_, minimumDate_, maximumDate_;
  LocalTime chosenTime_{};  // the time that was set or chosen, before limits are applied
  int64_t minuteInterval_ = 1;
};
