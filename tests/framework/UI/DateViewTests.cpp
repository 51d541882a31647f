/*
 * Shows a date view controller for one property of a booking and checks its limits, its month
 * wheels and its messages to the delegate. The attributes method of a property supplies the
 * limits, the controller applies them to its picker, and a choice goes to the delegate, which here
 * just records it. The tests set a control first and then send the change event or the delegate
 * call themselves.
 */
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "framework/Classes/UI/Public/Table/Properties/QWNSDateViewController.h"
#include "platform/Foundation/Time/NSDateFormatter.h"
#include "tests/Finger.h"

namespace {

class Booking : public QWObject {
  OBJECT(Booking, QWObject)
  PROPERTY(Ref<NSDate>, begin, setBegin)
  PROPERTY(Ref<NSDate>, end, setEnd)
  void beginExtendedAttributes(QWPropertyExtendedAttributes& attributes) {
    attributes.setMinimumDate(make<NSDate>(SteppedClock::startDate));
    attributes.setMinuteInterval(15);
  }
  // The operation is tied to its property by name: "begin" gets these limits, while "end" has no
  // such operation and keeps the defaults.
  OPERATION("beginExtendedAttributes:", beginExtendedAttributes)
};
IMPLEMENT(Booking)

class DateReader : public NSObject, public QWNSDateViewControllerDelegate {
  OBJECT(DateReader, NSObject)
  void dateControllerDidSetValue(Controller, const Ref<NSDate>& date) override { selectedDate = date; }
  void dateControllerDelegateChanged(Controller, const Ref<QWNSDateViewControllerDelegate>& next) override {
    delegateChanges += next ? "next " : "none ";
  }
  Ref<NSDate> selectedDate;
  std::string delegateChanges;
};
IMPLEMENT(DateReader)

class DateViews : public testing::Test, protected Screen {
 protected:
  Ref<QWNSDateViewController> show(const char* key, QWDatePickerMode mode) {
    auto controller = make<QWNSDateViewController>(make<QWProperty>(booking, key), mode);
    controller->setDelegate(row);
    window->addSubview(controller->view());
    clock.step(1);
    return controller;
  }
  static std::string text(const Ref<NSDate>& date) {
    auto formatter = make<NSDateFormatter>();
    formatter->setDateFormat("yyyy-MM-dd HH:mm");
    return formatter->stringFromDate(date)->utf8();
  }
  Ref<Booking> booking = make<Booking>();
  Ref<DateReader> row = make<DateReader>();
};

TEST_F(DateViews, ApplyTheLimitsOfEachProperty) {
  auto controller = show("begin", QWDatePickerModeDateAndTime);
  auto picker = controller->datePicker();
  EXPECT_EQ(picker->minuteInterval(), 15);
  EXPECT_TRUE(picker->minimumDate());
  booking->setEnd(make<NSDate>(0));
  // The same picker is reused, so the limits of "begin" must be cleared: the interval goes from 15
  // back to 1.
  controller->setProperty(make<QWProperty>(booking, "end"));
  EXPECT_FALSE(picker->minimumDate());
  EXPECT_EQ(picker->minuteInterval(), 1);
  EXPECT_EQ(picker->date()->timeIntervalSince1970(), 0);
  picker->sendActionsForControlEvents(UIControlEventValueChanged);
  EXPECT_EQ(row->selectedDate, picker->date());
  EXPECT_EQ(booking->end()->timeIntervalSince1970(), 0) << "only the delegate changes the property";
}

TEST_F(DateViews, SelectTheExpirationMonthOfACard) {
  booking->setEnd(make<NSDate>(SteppedClock::startDate + 400 * 86400.0));  // May 2016
  auto controller = show("end", QWDatePickerModeCreditCardExpirationDate);
  auto wheels = controller->pickerView();
  // Rows count from zero: May is row 4, and row 1 is 2016 because the wheel starts at the clock's
  // year, 2015.
  EXPECT_EQ(wheels->selectedRowInComponent(0), 4);
  EXPECT_EQ(wheels->selectedRowInComponent(1), 1);
  wheels->selectRowInComponentAnimated(11, 0, false);
  // Selecting a row in code doesn't notify the delegate, so the call is made here. Row 11 is
  // December; the year stays 2016 and the day becomes the first.
  controller->pickerViewDidSelectRowInComponent(wheels, 11, 0);
  EXPECT_EQ(text(row->selectedDate), "2016-12-01 00:00");
  controller->setProperty(
      make<QWProperty>(booking, "begin"));  // the property is empty, so the current month is selected
  EXPECT_EQ(wheels->selectedRowInComponent(0), 3);

  // The row is already the delegate since show(), so two assignments and the release of the
  // controller log one "next " and one "none ".
  controller->setDelegate(row);
  controller->view()->removeFromSuperview();
  clock.step(1);
  wheels = nullptr;
  controller = nullptr;
  clock.step();
  EXPECT_EQ(row->delegateChanges, "next none ");
}

}  // namespace
