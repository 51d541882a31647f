// Shows a picker with the date of a property. The controller doesn't change the property: it passes each selected date
// to its delegate.
#pragma once
#include "framework/Classes/Foundation/Public/QWWeakRef.h"
#include "framework/Classes/Foundation/Public/Runtime/QWProperty.h"
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"
#include "platform/UIKit/Controls/UIDatePicker.h"

// The values of the first four modes are those of UIDatePickerMode.
enum QWDatePickerMode : int64_t {
  QWDatePickerModeTime,
  QWDatePickerModeDate,
  QWDatePickerModeDateAndTime,
  QWDatePickerModeCountDownTime,
  QWDatePickerModeCreditCardExpirationDate  // month and year only
};
extern void (*const datePickerModes)(QWPropertyExtendedAttributes& attributes);  // declares the names of the modes

class QWNSDateViewController;

class QWNSDateViewControllerDelegate {
 public:
  using Controller = const Ref<QWNSDateViewController>&;
  virtual void dateControllerDidSetValue(Controller, const Ref<NSDate>&) {}
  virtual void dateControllerDelegateChanged(Controller, const Ref<QWNSDateViewControllerDelegate>& /*next*/) {}

 protected:
  ~QWNSDateViewControllerDelegate() = default;
};

class QWNSDateViewController : public QWViewController, public UIPickerViewDataSource, public UIPickerViewDelegate {
  OBJECT(QWNSDateViewController, QWViewController)
  void init(const Ref<QWProperty>& property, QWDatePickerMode mode);
  void dealloc() override;

  ACCESSORS(Ref<QWProperty>, property, setProperty)
  PROPERTY(QWDatePickerMode, datePickerMode, setDatePickerMode)  // set it before the view loads
  PROPERTY(Ref<UIDatePicker>, datePicker, setDatePicker)
  PROPERTY(Ref<UIPickerView>, pickerView, setPickerView)  // the picker for month and year
  ACCESSORS(Weak<QWNSDateViewControllerDelegate>, delegate, setDelegate)
  PROPERTY(Ref<QWWeakRef>, delegateRef, setDelegateRef)

  void viewDidLoad() override;
  void viewDidUnload() override;
  CGSize contentSizeForViewInPopover() const override;

  int64_t numberOfComponentsInPickerView(Picker picker) override;
  int64_t pickerViewNumberOfRowsInComponent(Picker picker, int64_t component) override;
  String pickerViewTitleForRowForComponent(Picker picker, int64_t row, int64_t component) override;
  void pickerViewDidSelectRowInComponent(Picker picker, int64_t row, int64_t component) override;

 private:
  Ref<NSDate> dateOrNow() const;
  void updatePickers();
  void addDatePicker(CGRect frame);
  void addMonthPicker(CGRect frame);
  void addPickerAtBottom(UIView& picker);

  Ref<QWProperty> property_;
  int64_t firstYear_ = 0;  // the year in the picker's first row
};
