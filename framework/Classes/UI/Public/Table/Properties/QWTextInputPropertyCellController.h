// What rows have in common in which somebody types: where the field lies, which characters it takes, and when it
// follows the property. Others may change that at any time; what is being typed stays.
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "framework/Classes/UI/Public/Table/Properties/QWPropertyTableViewCellController.h"
#include "platform/UIKit/Text/UITextField.h"

class QWTextInputPropertyCellController : public QWPropertyTableViewCellController {
  OBJECT(QWTextInputPropertyCellController, QWPropertyTableViewCellController)
  void postInit() override;

  PROPERTY(QWTextInputFormatter, textInputFormatterBlock, setTextInputFormatterBlock)  // in place of the property's

  bool hasResponder() override { return hasInput(); }
  Ref<UIView> nextResponder(const Ref<UIView>& after) override { return after ? nullptr : input(); }

  void initTableViewCell(Cell cell) override;
  void setupCell(Cell cell) override;
  void leaveView(const Ref<UIView>& view) override;
  CGSize computeSize() override;
  void performLayout() override;

 protected:
  static constexpr int64_t inputTag = 50000;  // by which a row finds the field in a cell that others have made

  virtual Ref<UIView> newInput(CGRect frame) = 0;
  virtual void prepareInput(const Ref<UIView>&) {}  // to serve this row
  virtual void showValue() = 0;                     // in the field
  virtual void readInput() = 0;                     // what is typed goes to the property
  virtual Dictionary inputTextStyle() = 0;          // how the field's text is set
  virtual String textToMeasure() const { return displayedText(); }
  virtual CGRect inputFrameForColumn(CGRect column, CGFloat line) const;  // around the column that the text takes
  virtual String labelText() const { return localized("%@"); }
  virtual bool hasInput() const { return isEditable(); }  // otherwise the row shows a text
  bool centresTextsVertically() const override { return !hasInput(); }

  Ref<UIView> input() const;
  bool isInputFocused() const;
  virtual String displayedText() const;  // the property's value, or the row's where that is no property
  String placeholder() const { return localized("%@_Placeholder"); }
  void observeProperty(const std::function<void()>& change);  // once now, in the bindings of the present cell

  void didBeginEditing() override;
  void didEndEditing() override;
  bool allowsReplacement(const Object& input, NSRange range, const String& replacement);
  virtual bool allowsInsertion(const String&) const { return true; }

 private:
  void setInputToolbar(const Ref<UIToolbar>& toolbar);
  bool supportsCellStyle() const;
  CGRect computeInputFrame();

  Ref<UIToolbar> toolbar_;  // while somebody types
};

Ref<UITextField> newPropertyField(CGRect frame);  // for a row, without a border

// Those with one line.
class QWTextFieldPropertyCellController : public QWTextInputPropertyCellController, public UITextFieldDelegate {
  OBJECT(QWTextFieldPropertyCellController, QWTextInputPropertyCellController)
  PROPERTY(Ref<UITextField>, textField, setTextField)  // of the present cell
  using ReturnKeyBlock = std::function<void(const Ref<QWTextFieldPropertyCellController>&)>;
  PROPERTY(ReturnKeyBlock, returnKeyBlock, setReturnKeyBlock)  // when no other row comes next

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

// Edits a text.
class QWNSStringPropertyCellController : public QWTextFieldPropertyCellController {
  OBJECT(QWNSStringPropertyCellController, QWTextFieldPropertyCellController)
  void initTableViewCell(Cell cell) override;

 protected:
  void readInput() override { setValueInObjectProperty(textField()->text()); }
  String displayedText() const override;
  String labelText() const override;  // in the phone's form the placeholder stands for it
};
