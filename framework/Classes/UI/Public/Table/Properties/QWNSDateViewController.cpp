#include "framework/Classes/UI/Public/Table/Properties/QWNSDateViewController.h"

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/UIControl+QWBindings.h"
#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"
#include "platform/Foundation/Time/NSCalendar.h"
#include "platform/Runtime/Values/Format.h"

IMPLEMENT(QWNSDateViewController)

void (*const datePickerModes)(QWPropertyExtendedAttributes&) =
    LABELS(QWDatePickerMode, QWDatePickerModeTime, UIDatePickerModeTime, QWDatePickerModeDate, UIDatePickerModeDate,
           QWDatePickerModeDateAndTime, UIDatePickerModeDateAndTime, QWDatePickerModeCountDownTime,
           UIDatePickerModeCountDownTimer, QWDatePickerModeCreditCardExpirationDate);
[[maybe_unused]] static const bool described = describe<QWNSDateViewController>({{"datePickerMode", datePickerModes}});

void QWNSDateViewController::init(const Ref<QWProperty>& property, QWDatePickerMode mode) {
  super::init();
  setProperty(property);
  setDatePickerMode(mode);
}
void QWNSDateViewController::dealloc() {
  if (auto currentDelegate = delegate()) currentDelegate->dateControllerDelegateChanged(this, nullptr);
  super::dealloc();
}

Ref<QWNSDateViewControllerDelegate> QWNSDateViewController::delegate() const {
  return as<QWNSDateViewControllerDelegate>(delegateRef() ? Object(delegateRef()->object()) : Object());
}
void QWNSDateViewController::setDelegate(Ref<QWNSDateViewControllerDelegate> next) {
  if (auto currentDelegate = delegate()) currentDelegate->dateControllerDelegateChanged(this, next);
  setDelegateRef(QWWeakRef::weakRefWithObject(next));
}

// ---- the property

Ref<QWProperty> QWNSDateViewController::property() const { return property_; }
void QWNSDateViewController::setProperty(Ref<QWProperty> property) {
  change("property", [&] { property_ = property; });
  updatePickers();
}
Ref<NSDate> QWNSDateViewController::dateOrNow() const {
  auto date = property_ ? as<NSDate>(property_->value()) : nullptr;
  return date ? date : NSDate::date();
}
// Sets the limits, the interval and the date of the pickers, so that no value of a previous property remains.
void QWNSDateViewController::updatePickers() {
  if (auto picker = datePicker()) {
    auto attributes = property_ ? property_->extendedAttributes() : nullptr;
    picker->setMinimumDate(attributes ? attributes->minimumDate() : nullptr);
    picker->setMaximumDate(attributes ? attributes->maximumDate() : nullptr);
    picker->setMinuteInterval(attributes && attributes->minuteInterval() >= 0 ? attributes->minuteInterval() : 1);
    picker->setDate(dateOrNow());
  }
  if (auto wheels = pickerView()) {
    auto date = NSCalendar::currentCalendar()->componentsFromDate(dateOrNow());
    wheels->selectRowInComponentAnimated(date->month() - 1, 0, false);
    auto lastRow = wheels->numberOfRowsInComponent(1) - 1;
    wheels->selectRowInComponentAnimated(std::clamp<int64_t>(date->year() - firstYear_, 0, lastRow), 1, false);
  }
}

// ---- the view

static bool isPortrait() {
  return UIApplication::sharedApplication()->statusBarOrientation() <= UIInterfaceOrientationPortraitUpsideDown;
}
CGSize QWNSDateViewController::contentSizeForViewInPopover() const { return {320, isPortrait() ? 216.0 : 160.0}; }

void QWNSDateViewController::viewDidLoad() {
  super::viewDidLoad();
  CGFloat height = isPortrait() ? 216 : 162;
  setHeight(*view(), height);
  view()->setBackgroundColor(UIColor::whiteColor());  // the pickers have black text by default
  view()->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  auto size = view()->frame().size;
  auto frame = CGRectIntegral(CGRectMake(size.width / 2 - 160, size.height / 2 - height / 2, 320, height));
  if (datePickerMode() == QWDatePickerModeCreditCardExpirationDate)
    addMonthPicker(frame);
  else if (uint64_t(datePickerMode()) < QWDatePickerModeCreditCardExpirationDate)
    addDatePicker(frame);
}
void QWNSDateViewController::viewDidUnload() {
  super::viewDidUnload();
  setDatePicker(nullptr);
  setPickerView(nullptr);
}
void QWNSDateViewController::addPickerAtBottom(UIView& picker) {
  picker.setAutoresizingMask(UIViewAutoresizingFlexibleLeftMargin | UIViewAutoresizingFlexibleRightMargin);
  setY(picker, height(*view()) - height(picker));
  view()->addSubview(&picker);
}
void QWNSDateViewController::addDatePicker(CGRect frame) {
  auto picker = make<UIDatePicker>(frame);
  setDatePicker(picker);
  picker->setDatePickerMode(UIDatePickerMode(datePickerMode()));
  updatePickers();
  addPickerAtBottom(*picker);
  QWBindingsContext context(this);
  bindEventWithBlock(picker, UIControlEventValueChanged, [this] {
    if (auto currentDelegate = delegate()) currentDelegate->dateControllerDidSetValue(this, datePicker()->date());
  });
}

// ---- the picker for months and years

void QWNSDateViewController::addMonthPicker(CGRect frame) {
  firstYear_ = NSCalendar::currentCalendar()->componentsFromDate(NSDate::date())->year();
  auto wheels = make<UIPickerView>(frame);
  setPickerView(wheels);
  wheels->setShowsSelectionIndicator(true);
  wheels->setDataSource(this);
  wheels->setDelegate(this);
  updatePickers();
  addPickerAtBottom(*wheels);
}
int64_t QWNSDateViewController::numberOfComponentsInPickerView(Picker) {
  return datePickerMode() == QWDatePickerModeCreditCardExpirationDate ? 2 : 0;
}
int64_t QWNSDateViewController::pickerViewNumberOfRowsInComponent(Picker, int64_t component) {
  if (datePickerMode() != QWDatePickerModeCreditCardExpirationDate) return 0;
  return component == 0 ? 12 : 10;
}
String QWNSDateViewController::pickerViewTitleForRowForComponent(Picker, int64_t row, int64_t component) {
  if (datePickerMode() != QWDatePickerModeCreditCardExpirationDate) return {};
  return format("%ld", component == 0 ? row + 1 : firstYear_ + row);
}
void QWNSDateViewController::pickerViewDidSelectRowInComponent(Picker picker, int64_t, int64_t) {
  auto parts = make<NSDateComponents>();
  parts->setMonth(picker->selectedRowInComponent(0) + 1);
  parts->setYear(firstYear_ + picker->selectedRowInComponent(1));
  if (auto currentDelegate = delegate())
    currentDelegate->dateControllerDidSetValue(this, NSCalendar::currentCalendar()->dateFromComponents(parts));
}
