// Edits a URL or a string with several lines. The height of the row follows the text.
#pragma once
#include "framework/Classes/UI/Public/Table/Properties/QWTextInputPropertyCellController.h"
#include "framework/Classes/UI/Public/Views/QWTextView.h"

class QWMultilineNSStringPropertyCellController : public QWTextInputPropertyCellController, public QWTextViewDelegate {
  OBJECT(QWMultilineNSStringPropertyCellController, QWTextInputPropertyCellController)
  PROPERTY(Ref<QWTextView>, textView, setTextView)  // in the current cell

  void initTableViewCell(Cell cell) override;

  void textViewDidBeginEditing(TextView) override { didBeginEditing(); }
  void textViewDidEndEditing(TextView) override { didEndEditing(); }
  void textViewValueChanged(const String&) override { readInput(); }
  bool textViewShouldChangeTextInRangeReplacementText(TextView view, NSRange range, const String& text) override {
    return allowsReplacement(view, range, text);
  }

 protected:
  Ref<UIView> newInput(CGRect frame) override;
  void prepareInput(const Ref<UIView>& input) override;
  void showValue() override;
  void readInput() override;
  Dictionary inputTextStyle() override;
  String textToMeasure() const override;
  CGRect inputFrameForColumn(CGRect column, CGFloat line) const override;
  String labelText() const override;
};
