// Edits a value that consists of several numbers, such as a rectangle. Each number has a line with its name and a text
// field. The numbers are the properties of `multiFloatValue`; subclasses convert between them and the edited value.
#pragma once
#include "framework/Classes/UI/Public/Table/Properties/QWPropertyTableViewCellController.h"
#include "platform/UIKit/Text/UITextField.h"

class QWMultiFloatPropertyCellController : public QWPropertyTableViewCellController, public UITextFieldDelegate {
  OBJECT(QWMultiFloatPropertyCellController, QWPropertyTableViewCellController)
  void postInit() override;
  ACCESSORS(Object, multiFloatValue, setMultiFloatValue)

  void onValueChanged() override;
  virtual void propertyChanged();  // copies the edited value to the numbers
  virtual void valueChanged();     // copies the numbers to the edited value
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
  Object editedValue() const;           // the value of the property; `value` itself if it isn't a QWProperty
  using Numbers = std::vector<double>;  // in the order in which `multiFloatValue` declares them
  virtual Numbers numbersFromValue(const Object& /*value*/) const { return {}; }  // empty: the numbers stay unchanged
  virtual Object valueFromNumbers(const Numbers&) const { return {}; }
  virtual bool hasMinimumOfOne(const std::string& /*name*/) const { return false; }

 private:
  struct Line {
    Ref<UITextField> field;
    Ref<UILabel> name, value;
  };
  Line lineAt(size_t index) const;
  Numbers enteredNumbers() const;
  void setNumbers(const Numbers& numbers);
  void showNumbers();

  Object multiFloatValue_;
  std::vector<std::string> names_;  // the names of the lines from top to bottom, in reverse order of declaration
};
