/*
 * Checks form rows that edit a date: the text they show, the picker they open and when editing
 * ends. A row reads and writes a property of a showing, and its callbacks give the fixture the
 * current picker and log the rows that finished editing. Rows have to be added to the section
 * before the form is shown, and a row must be open before a date can be selected. The device
 * profile decides the layout, so tests choose it before they build the form.
 */
#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormSection.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormTableViewController.h"
#include "framework/Classes/UI/Public/Table/Properties/QWNSDatePropertyCellController.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "tests/Finger.h"

namespace {

class Showing : public QWObject {
  OBJECT(Showing, QWObject)
  PROPERTY(Ref<NSDate>, begin, setBegin)
  PROPERTY(Ref<NSDate>, end, setEnd)
  void endExtendedAttributes(QWPropertyExtendedAttributes& attributes) {
    attributes.setMinuteInterval(15);
    // Twice the seconds since 1970 is a date around 2060, late enough not to limit the dates used
    // below.
    attributes.setMaximumDate(make<NSDate>(SteppedClock::startDate * 2));
  }
  OPERATION("endExtendedAttributes:", endExtendedAttributes)
  PROPERTY(Ref<NSDate>, pause, setPause)
  void pauseExtendedAttributes(QWPropertyExtendedAttributes& attributes) { attributes.setDateFormat("d MMMM"); }
  OPERATION("pauseExtendedAttributes:", pauseExtendedAttributes)
};
IMPLEMENT(Showing)

using Row = QWNSDatePropertyCellController;

class DateRows : public testing::Test, protected Screen {
 protected:
  DateRows() { showing->setBegin(make<NSDate>(SteppedClock::startDate)); }
  ~DateRows() override {
    // The form is taken down while the profile it was built with still applies. The profile is
    // shared, so it is then set back to the tablet that the other tests expect.
    window->setHidden(true);
    window->setRootViewController(nullptr);
    clock.step(1);
    DeviceProfile::current() = DeviceProfile::tablet();
  }
  Ref<Row> add(const char* key) {
    auto row = make<Row>();
    row->setValue(make<QWProperty>(showing, key));
    // The fixture keeps the picker only weakly, so a test can notice when the rows have released
    // it.
    row->setOnBeginEditingCallback(QWCallback::callbackWithBlock([this](auto& picker) {
      this->picker = as<QWNSDateViewController>(picker);
      return Object();
    }));
    row->setOnEndEditingCallback(QWCallback::callbackWithBlock([this, key](auto&) {
      endedRows += std::string(key) + " ";
      return Object();
    }));
    section->addCellController(row);
    return row;
  }
  void show() {
    navigation = make<UINavigationController>(Ref<UIViewController>(make<QWFormTableViewController>(arrayOf(section))));
    window->setRootViewController(navigation);
    clock.step(1);
  }
  bool open(const Ref<Row>& row) {
    bool opens = row->becomeFirstResponder();
    clock.step(1);
    return opens;
  }
  void selectDate(double date) {
    // Setting the date in code sends no event, so the change event is sent by hand to reach the
    // row.
    picker.get()->datePicker()->setDate(make<NSDate>(date));
    picker.get()->datePicker()->sendActionsForControlEvents(UIControlEventValueChanged);
  }

  Ref<Showing> showing = make<Showing>();
  Ref<QWFormSection> section = QWFormSection::section();
  Ref<UINavigationController> navigation;
  Weak<QWNSDateViewController> picker;
  std::string endedRows;
};

TEST_F(DateRows, ShareAPickerOnAPhone) {
  DeviceProfile::current() = DeviceProfile::phone();
  auto begin = add("begin"), end = add("end");
  show();
  EXPECT_EQ(begin->detailText()->utf8(), "2015-04-01");
  EXPECT_EQ(end->detailText()->utf8(), "end_Placeholder");
  ASSERT_TRUE(open(begin));
  auto first = picker.get();
  ASSERT_TRUE(open(end));
  // The second row takes over the open picker instead of creating one. Its own limits must replace
  // those of the first row, and the first row is reported as ended.
  EXPECT_EQ(picker.get(), first);
  EXPECT_EQ(first->datePicker()->minuteInterval(), 15);
  EXPECT_TRUE(first->datePicker()->maximumDate());
  EXPECT_EQ(endedRows, "begin ");
  selectDate(SteppedClock::startDate + 86400);
  EXPECT_EQ(end->detailText()->utf8(), "2015-04-02");
  EXPECT_EQ(begin->detailText()->utf8(), "2015-04-01");
  // Giving up the focus late must not close a picker that another row is using by now.
  begin->resignFirstResponder();  // the sheet already belongs to the other row
  EXPECT_TRUE(end->showsEditor());
  navigation->pushViewControllerAnimated(make<UIViewController>(), true);
  clock.step(1);
  EXPECT_EQ(endedRows, "begin end ");
  // This strong reference would keep the picker alive and defeat the check below.
  first = nullptr;
  clock.step(1);
  EXPECT_FALSE(picker.get()) << "the sheet is released when no row needs it";
}

TEST_F(DateRows, ShareTheMonthPicker) {
  DeviceProfile::current() = DeviceProfile::phone();
  // 900 days after 1 April 2015 is 17 September 2017, so row 8 is selected. Choosing row 0 later
  // keeps the year and gives 2017-01-01.
  showing->setEnd(make<NSDate>(SteppedClock::startDate + 900 * 86400));
  auto begin = add("begin"), end = add("end");
  for (auto& row : {begin, end}) row->setDatePickerMode(QWDatePickerModeCreditCardExpirationDate);
  show();
  navigation->setToolbarHidden(false);
  clock.step(1);
  ASSERT_TRUE(open(begin));
  ASSERT_TRUE(open(end));
  auto months = picker.get()->pickerView();
  EXPECT_EQ(months->selectedRowInComponent(0), 8) << "September";
  // Both edges are converted to window coordinates to compare them: the wheels have to end above
  // the toolbar, not behind it.
  auto bottom = CGRectGetMaxY(months->convertRectToView(months->bounds(), window));
  EXPECT_LE(bottom, navigation->toolbar()->convertRectToView(navigation->toolbar()->bounds(), window).origin.y);
  months->selectRowInComponentAnimated(0, 0, false);
  picker.get()->pickerViewDidSelectRowInComponent(months, 0, 0);
  EXPECT_EQ(end->detailText()->utf8(), "2017-01-01");
  EXPECT_EQ(begin->detailText()->utf8(), "2015-04-01");
}

TEST_F(DateRows, UseTheCurrentLanguage) {
  showing->setPause(showing->begin());
  auto pause = add("pause");
  show();
  EXPECT_EQ(pause->detailText()->utf8(), "1 April");
  QWLocalizationManager::sharedManager()->setLanguage("fr");
  // The rows learn of a new language with a delay, so the clock runs until the text has changed.
  // The manager is shared, so the language is reset afterwards.
  EXPECT_TRUE(clock.await([&] { return pause->detailText()->isEqual("1 avril"); }));
  QWLocalizationManager::sharedManager()->resetToSystemDefaultLanguage();
}

TEST_F(DateRows, CloseTheirPickerWhenTheyChange) {
  for (bool isPhone : {true, false}) {
    DeviceProfile::current() = isPhone ? DeviceProfile::phone() : DeviceProfile::tablet();
    // Each pass starts with an empty section, because the form of the former pass used the old
    // one.
    section = QWFormSection::section();
    auto begin = add("begin");
    show();
    ASSERT_TRUE(open(begin));
    begin->setReadOnly(true);
    // The picker was opened before the row became read-only, so it can still send a change, which
    // the row has to ignore.
    selectDate(0);
    EXPECT_EQ(begin->detailText()->utf8(), "2015-04-01") << "a read-only row doesn't change its date";
    EXPECT_FALSE(open(begin));
    begin->setReadOnly(false);
    ASSERT_TRUE(open(begin));
    // The new property belongs to another object. A picker left open would go on editing a date
    // that the row no longer shows.
    begin->setValue(make<QWProperty>(make<Showing>(), "begin"));
    clock.step(1);
    EXPECT_FALSE(begin->showsEditor()) << "the picker belonged to the former property";
    ASSERT_TRUE(open(begin));
    // Clears the entries of the earlier closings, so that only the removal of the open row is
    // counted.
    endedRows = "";
    section->removeAllCellControllers();
    clock.step(1);
    EXPECT_EQ(endedRows, "begin ");
  }
}

}  // namespace
