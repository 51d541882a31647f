// The base of all rows that edit a property of an object. Its value is the property:
//
//   auto row = make<QWNSStringPropertyCellController>();
//   row->setValue(make<QWProperty>(member, "email"));
//
// In a form that validates, a mark shows while the property has a value that its attributes don't allow. Such a value
// is kept all the same. Rows that take the focus may have a bar above the keyboard that leads to the next one.
#pragma once
#include "framework/Classes/UI/Public/Table/Properties/FollowedPath.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"

class QWFormTableViewController;
class UIImageView;
class UIToolbar;

class QWPropertyTableViewCellController : public QWTableViewCellController {
  OBJECT(QWPropertyTableViewCellController, QWTableViewCellController)
  void postInit() override;
  void dealloc() override;

  PROPERTY(Ref<QWProperty>, objectProperty, setObjectProperty)  // none where the value is something else
  void setValue(Object value) override;
  ACCESSORS(bool, readOnly, setReadOnly)
  bool isEditable() const;  // neither the row nor its property is read-only, and the path leads to an object
  void setValueInObjectProperty(const Object& value);  // what the user has typed or picked
  PROPERTY(bool, fixedSize, setFixedSize)              // it doesn't grow while it is edited

  // ---- the mark of a value that isn't allowed

  bool isValidValue(const Object& value) const;
  void setInvalidButtonVisible(bool visible);  // while the form validates
  void validationInfos(const Object& sender);  // says what is wrong
  OPERATION("validationInfos:", validationInfos)
  PROPERTY(Ref<UIImageView>, validationImageView, setValidationImageView)
  PROPERTY(Ref<UIButton>, validationButton, setValidationButton)  // over the mark, if anybody wants one
  PROPERTY(String, validationBindingContext, setValidationBindingContext)
  CGRect rectForValidationButtonWithCell(Cell cell) const;
  void performValidationLayout();

  // ---- the bar above the keyboard

  PROPERTY(bool, enableNavigationToolbar, setEnableNavigationToolbar)
  ACCESSORS(Ref<UIToolbar>, navigationToolbar, setNavigationToolbar)  // ready for the rows that there are now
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
  String propertyName() const;                 // the last key of the path, wherever that leads
  String localized(const char* format) const;  // for that name; an empty text without a property
  virtual void didBeginEditing();              // in a field of the row, which stays above the keyboard
  virtual void didEndEditing();
  virtual void endEditing();  // the property is another one, or can only be read from now on

 private:
  Ref<QWFormTableViewController> form() const;
  void refreshCell();  // in the cell that it has
  void observeProperty();
  void updateValidationMark();
  void showMark(Cell cell);
  void removeMark();
  Array toolbarItems();

  enum class Mark { None, InMargin, AsAccessory, BesideAccessory };
  Mark positionForMark(Cell cell) const;
  Mark mark_ = Mark::None;
  bool readOnly_ = false;
  FollowedPath pathObserver_;
  Ref<UIToolbar> navigationToolbar_;
};
