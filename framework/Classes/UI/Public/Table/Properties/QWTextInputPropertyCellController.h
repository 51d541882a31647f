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
  virtual Dictionary inputStyle() = 0;              // how the field's text is set
  virtual String measuredText() const { return shownText(); }
  virtual CGRect inputFrame(CGRect column, CGFloat line) const;  // around the column that the text takes
  virtual String label() const { return localized("%@"); }
  virtual bool hasInput() const { return isEditable(); }  // otherwise the row shows a text
  bool centresItsTexts() const override { return !hasInput(); }

  Ref<UIView> input() const;
  bool isTypedIn() const;
  virtual String shownText() const;  // the property's value, or the row's where that is no property
  String placeholder() const { return localized("%@_Placeholder"); }
  void followProperty(const std::function<void()>& change);  // once now, in the bindings of the present cell

  void editingHasBegun() override;
  void editingHasEnded() override;
  bool mayReplace(const Object& input, NSRange range, const String& replacement);
  virtual bool mayInsert(const String&) const { return true; }

 private:
  void showToolbar(const Ref<UIToolbar>& toolbar);
  bool isLaidOut() const;
  CGRect frameOfInput();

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
    return mayReplace(field, range, replacement);
  }

 protected:
  Ref<UIView> newInput(CGRect frame) override;
  void prepareInput(const Ref<UIView>& input) override;
  void showValue() override;
  Dictionary inputStyle() override;
};

// Edits a text.
class QWNSStringPropertyCellController : public QWTextFieldPropertyCellController {
  OBJECT(QWNSStringPropertyCellController, QWTextFieldPropertyCellController)
  void initTableViewCell(Cell cell) override;

 protected:
  void readInput() override { setValueInObjectProperty(textField()->text()); }
  String shownText() const override;
  String label() const override;  // in the phone's form the placeholder stands for it
};
