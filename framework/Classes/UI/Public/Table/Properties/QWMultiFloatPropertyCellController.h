// Edits a value that consists of several numbers: each has a line with its name and a field. The numbers are properties
// of a small object; kinds of rows say how it gets them from the value, and how they make a value.
#pragma once
#include "framework/Classes/UI/Public/Table/Properties/QWPropertyTableViewCellController.h"
#include "platform/UIKit/Text/UITextField.h"

class QWMultiFloatPropertyCellController : public QWPropertyTableViewCellController, public UITextFieldDelegate {
  OBJECT(QWMultiFloatPropertyCellController, QWPropertyTableViewCellController)
  void postInit() override;
  ACCESSORS(Object, multiFloatValue, setMultiFloatValue)

  void onValueChanged() override;
  virtual void propertyChanged();  // the numbers become those of the value
  virtual void valueChanged();     // and the other way round
  OPERATION("propertyChanged", propertyChanged)
  OPERATION("valueChanged", valueChanged)
  void unbind();
  void rebind();

  void initTableViewCell(Cell cell) override;
  void setupCell(Cell cell) override;
  void leaveView(const Ref<UIView>& view) override;
  void performLayout() override;
  CGSize computeSize() override;
  void didSelectRow() override {}

  void textFieldDidBeginEditing(TextField) override { didBeginEditing(); }
  void textFieldDidEndEditing(TextField) override;
  bool textFieldShouldReturn(TextField field) override;
  void textFieldChanged(TextField field);

 protected:
  Object editedValue() const;           // the property's, or the row's where that is no property
  using Numbers = std::vector<double>;  // in the order in which the object declares them
  virtual Numbers numbersFromValue(const Object& /*value*/) const { return {}; }  // none to leave them as they are
  virtual Object valueFromNumbers(const Numbers&) const { return {}; }
  virtual bool hasMinimumOfOne(const std::string& /*name*/) const { return false; }

 private:
  struct Line {
    Ref<UITextField> field;
    Ref<UILabel> name, value;
  };
  Line lineAt(size_t index) const;
  Numbers numbers() const;
  void setNumbers(const Numbers& numbers);
  void showNumbers();

  Object multiFloatValue_;
  std::vector<std::string> names_;  // of the lines, from the top: the last one declared comes first
};
