// Edits a number in a text field, or a boolean with a switch.
#pragma once
#include "framework/Classes/UI/Public/Table/Properties/QWTextInputPropertyCellController.h"
#include "platform/UIKit/Controls/UISwitch.h"

class QWNSNumberPropertyCellController : public QWTextFieldPropertyCellController {
  OBJECT(QWNSNumberPropertyCellController, QWTextFieldPropertyCellController)
  PROPERTY(Ref<UISwitch>, toggleSwitch, setToggleSwitch)

  bool isNumber() const;
  bool isBOOL() const;

  void initTableViewCell(Cell cell) override;
  void setupCell(Cell cell) override;
  void leaveView(const Ref<UIView>& view) override;
  double componentsRatio() const override;
  void performLayout() override;

  void onswitch() { setValueInObjectProperty(box(toggleSwitch()->on())); }
  void onvalue();

 protected:
  void showValue() override;
  void readInput() override;
  String displayedText() const override;
  bool hasInput() const override { return isNumber() && isEditable(); }
  bool allowsInsertion(const String& text) const override;

 private:
  int64_t propertyType() const;
  bool isPlaceholderValue(const Object& number) const;
  void setUpSwitch(Cell cell);
};

// Parses a number with a decimal point or a decimal comma. Returns null if the text isn't a number.
Ref<NSNumber> numberFromTypedText(const String& text);
