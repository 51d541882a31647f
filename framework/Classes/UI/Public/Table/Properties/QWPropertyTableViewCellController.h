// The base class of all rows that edit a property of an object. `value` is the property:
//
//   auto row = make<QWNSStringPropertyCellController>();
//   row->setValue(make<QWProperty>(member, "email"));
//
// If the form has `validationEnabled`, the row marks a value that the property's attributes don't allow. The property
// keeps such a value. A toolbar above the keyboard can lead to the previous and the next row.
#pragma once
#include "framework/Classes/UI/Public/Table/Properties/PropertyPathObserver.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"

class QWFormTableViewController;
class UIImageView;
class UIToolbar;

class QWPropertyTableViewCellController : public QWTableViewCellController {
  OBJECT(QWPropertyTableViewCellController, QWTableViewCellController)
  void postInit() override;
  void dealloc() override;

  PROPERTY(Ref<QWProperty>, objectProperty, setObjectProperty)  // the last `value` that was a QWProperty
  void setValue(Object value) override;
  ACCESSORS(bool, readOnly, setReadOnly)
  bool isEditable() const;  // false if the row or the property is read-only, or if the property's object is missing
  void setValueInObjectProperty(const Object& value);  // stores what the user has entered
  PROPERTY(bool, fixedSize, setFixedSize)              // stored only; the row doesn't use it

  // ---- validation

  bool isValidValue(const Object& value) const;
  void setInvalidButtonVisible(bool visible);  // only shows the mark if the form has `validationEnabled`
  void validationInfos(const Object& sender);  // shows an alert that explains the error
  OPERATION("validationInfos:", validationInfos)
  PROPERTY(Ref<UIImageView>, validationImageView, setValidationImageView)
  PROPERTY(Ref<UIButton>, validationButton, setValidationButton)  // stored only; the row doesn't use it
  PROPERTY(String, validationBindingContext, setValidationBindingContext)
  CGRect rectForValidationButtonWithCell(Cell cell) const;
  void performValidationLayout();

  // ---- the toolbar above the keyboard

  PROPERTY(bool, enableNavigationToolbar, setEnableNavigationToolbar)
  ACCESSORS(Ref<UIToolbar>, navigationToolbar, setNavigationToolbar)  // the getter updates its buttons
  void previous(const Object& sender);
  void next(const Object& sender);
  void done(const Object& sender);
  OPERATION("previous:", previous)
  OPERATION("next:", next)
  OPERATION("done:", done)

  void keyboardDidShow(const Object&) { scrollToRowAfterDelay(0); }
  OPERATION("keyboardDidShow:", keyboardDidShow)

  void leaveView(const Ref<UIView>& view) override;
  void setupView(const Ref<UIView>& view) override;
  void setupCell(Cell cell) override;
  void performLayout() override;
  CGFloat accessoryWidth() const override;

 protected:
  Ref<UIView> accessoryViewInCell() const override;
  String propertyName() const;                            // the last key of the property's path
  String localizedForProperty(const char* format) const;  // such as "%@_Placeholder", with propertyName() for "%@"
  virtual void didBeginEditing();                         // also keeps the row above the keyboard
  virtual void didEndEditing();
  virtual void endEditing();  // called when the row gets another property or becomes read-only

 private:
  Ref<QWFormTableViewController> form() const;
  void refreshCell();
  void observeProperty();
  void updateValidationMark();
  void showValidationMark(Cell cell);
  void removeValidationMark();
  Array toolbarItems();

  enum class MarkPosition { None, InMargin, AsAccessory, BesideAccessory };
  MarkPosition positionForValidationMark(Cell cell) const;
  MarkPosition markPosition_ = MarkPosition::None;
  bool readOnly_ = false;
  PropertyPathObserver pathObserver_;
  Ref<UIToolbar> navigationToolbar_;
};
