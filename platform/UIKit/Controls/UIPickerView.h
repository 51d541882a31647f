// Wheels side by side. The user selects a row of each wheel by turning it.
#pragma once
#include "platform/UIKit/Views/UIView.h"

class PickerWheel;
class UIColor;
class UIPickerView;

class UIPickerViewDataSource {
 public:
  using Picker = const Ref<UIPickerView>&;
  virtual int64_t numberOfComponentsInPickerView(Picker) = 0;
  virtual int64_t pickerViewNumberOfRowsInComponent(Picker, int64_t component) = 0;

 protected:
  ~UIPickerViewDataSource() = default;
};
class UIPickerViewDelegate {
 public:
  virtual String pickerViewTitleForRowForComponent(const Ref<UIPickerView>&, int64_t, int64_t) { return {}; }
  // If this returns 0, the wheel gets an equal share of the remaining width.
  virtual CGFloat pickerViewWidthForComponent(const Ref<UIPickerView>&, int64_t) { return 0; }
  // Called when the user has selected a row, not when the program selects one.
  virtual void pickerViewDidSelectRowInComponent(const Ref<UIPickerView>&, int64_t, int64_t) {}

 protected:
  ~UIPickerViewDelegate() = default;
};

class UIPickerView : public UIView {
  OBJECT(UIPickerView, UIView)
  UIPickerView();
  void init(CGRect frame) override;  // `CGRect()` stands for the standard size
  ACCESSORS(Weak<UIPickerViewDataSource>, dataSource, setDataSource)
  ACCESSORS(Weak<UIPickerViewDelegate>, delegate, setDelegate)
  PROPERTY(bool, showsSelectionIndicator, setShowsSelectionIndicator)
  PROPERTY(Ref<UIColor>, textColor, setTextColor)

  void reloadAllComponents();
  int64_t numberOfComponents() const { return int64_t(wheels_.size()); }
  int64_t numberOfRowsInComponent(int64_t component) const;
  int64_t selectedRowInComponent(int64_t component) const;  // -1 if the component has no rows
  void selectRowInComponentAnimated(int64_t row, int64_t component, bool animated);

  CGSize sizeThatFits(CGSize size) const override;
  void layoutSubviews() override;

 protected:
  void updateAppearance() override;

 private:
  friend class PickerWheel;
  CGFloat requestedWidth(int64_t component) const;
  PickerWheel* wheelOfComponent(
      int64_t component) const;  // logs an error and returns null if there is no such component

  Weak<UIPickerViewDataSource> dataSource_;
  Weak<UIPickerViewDelegate> delegate_;
  std::vector<Ref<PickerWheel>> wheels_;
  Ref<UIView> lines_[2];
};
