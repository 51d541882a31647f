// The base class of rows with a text field or a text view, called the input. It positions the input, restricts what can
// be typed, and shows changes of the property, except while the user is typing.
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "framework/Classes/UI/Public/Table/Properties/QWPropertyTableViewCellController.h"
#include "platform/UIKit/Text/UITextField.h"

class QWTextInputPropertyCellController : public QWPropertyTableViewCellController {
  OBJECT(QWTextInputPropertyCellController, QWPropertyTableViewCellController)
  void postInit() override;

  PROPERTY(QWTextInputFormatter, textInputFormatterBlock, setTextInputFormatterBlock)  // replaces the property's own

  bool hasResponder() override { return hasInput(); }
  Ref<UIView> nextResponder(const Ref<UIView>& after) override { return after ? nullptr : input(); }

  void initTableViewCell(Cell cell) override;
  void setupCell(Cell cell) override;
  void leaveView(const Ref<UIView>& view) override;
  CGSize computeSize() override;
  void performLayout() override;

 protected:
  static constexpr int64_t inputTag = 50000;  // finds the input, also in a reused cell

  virtual Ref<UIView> newInput(CGRect frame) = 0;
  virtual void prepareInput(const Ref<UIView>&) {}  // connects the input to this row
  virtual void showValue() = 0;                     // shows the property's value in the input
  virtual void readInput() = 0;                     // stores the typed text in the property
  virtual Dictionary inputTextStyle() = 0;          // the text style with which the input is measured
  virtual String textToMeasure() const { return displayedText(); }
  virtual CGRect inputFrameForColumn(CGRect column, CGFloat line) const;  // `column` is the frame of the text
  virtual String labelText() const { return localizedForProperty("%@"); }
  virtual bool hasInput() const { return isEditable(); }  // false: a label shows the value
  bool centresTextsVertically() const override { return !hasInput(); }

  Ref<UIView> input() const;
  bool isInputFocused() const;
  virtual String displayedText() const;  // the value of the property; `value` itself if it isn't a QWProperty
  String placeholder() const { return localizedForProperty("%@_Placeholder"); }
  void observeProperty(const std::function<void()>& change);  // calls `change` now and after each change

  void didBeginEditing() override;
  void didEndEditing() override;
  bool allowsReplacement(const Object& input, NSRange range, const String& replacement);
  virtual bool allowsInsertion(const String&) const { return true; }

 private:
  void setInputToolbar(const Ref<UIToolbar>& toolbar);
  bool inputSupportsCellStyle() const;
  CGRect computeInputFrame();

  Ref<UIToolbar> toolbar_;  // null unless the user is typing
};

Ref<UITextField> newPropertyField(CGRect frame);  // a text field without a border

// The base class of rows with a text field, which has a single line.
class QWTextFieldPropertyCellController : public QWTextInputPropertyCellController, public UITextFieldDelegate {
  OBJECT(QWTextFieldPropertyCellController, QWTextInputPropertyCellController)
  PROPERTY(Ref<UITextField>, textField, setTextField)  // in the current cell
  using ReturnKeyBlock = std::function<void(const Ref<QWTextFieldPropertyCellController>&)>;
  PROPERTY(ReturnKeyBlock, returnKeyBlock, setReturnKeyBlock)  // called by the Return key if no other row follows

  void textFieldDidBeginEditing(TextField field) override;
  void textFieldDidEndEditing(TextField field) override;
  bool textFieldShouldReturn(TextField field) override;
  bool textFieldShouldChangeCharactersInRangeReplacementString(TextField field, NSRange range,
                                                               const String& replacement) override {
    return allowsReplacement(field, range, replacement);
  }

 protected:
  Ref<UIView> newInput(CGRect frame) override;
  void prepareInput(const Ref<UIView>& input) override;
  void showValue() override;
  Dictionary inputTextStyle() override;
};

// Edits a string.
class QWNSStringPropertyCellController : public QWTextFieldPropertyCellController {
  OBJECT(QWNSStringPropertyCellController, QWTextFieldPropertyCellController)
  void initTableViewCell(Cell cell) override;

 protected:
  void readInput() override { setValueInObjectProperty(textField()->text()); }
  String displayedText() const override;
  String labelText() const override;  // none in QWTableViewCellStyleIPhoneForm, which shows the placeholder instead
};
