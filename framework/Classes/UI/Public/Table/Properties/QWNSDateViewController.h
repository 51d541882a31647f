// Wheels for the date that a property holds. Every date that is picked goes to the delegate, which writes it.
#pragma once
#include "framework/Classes/Foundation/Public/QWWeakRef.h"
#include "framework/Classes/Foundation/Public/Runtime/QWProperty.h"
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"
#include "platform/UIKit/Controls/UIDatePicker.h"

// The first four are those of the platform's picker.
enum QWDatePickerMode : int64_t {
  QWDatePickerModeTime,
  QWDatePickerModeDate,
  QWDatePickerModeDateAndTime,
  QWDatePickerModeCountDownTime,
  QWDatePickerModeCreditCardExpirationDate  // a month and its year
};
extern void (*const datePickerModes)(QWPropertyExtendedAttributes& attributes);  // by all their names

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
  PROPERTY(QWDatePickerMode, datePickerMode, setDatePickerMode)  // before it is shown
  PROPERTY(Ref<UIDatePicker>, datePicker, setDatePicker)
  PROPERTY(Ref<UIPickerView>, pickerView, setPickerView)  // of months and years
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
  void addAtBottom(UIView& picker);

  Ref<QWProperty> property_;
  int64_t firstYear_ = 0;  // that the wheel shows
};
