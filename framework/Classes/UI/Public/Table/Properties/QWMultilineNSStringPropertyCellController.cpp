#include "framework/Classes/UI/Public/Table/Properties/QWMultilineNSStringPropertyCellController.h"

#include <cfloat>

#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/Layout/TextStyle.h"
#include "platform/UIKit/Device/UIDevice.h"

IMPLEMENT(QWMultilineNSStringPropertyCellController)

using LongTextRow = QWMultilineNSStringPropertyCellController;

// ---- the text view

void LongTextRow::initTableViewCell(Cell cell) {
  super::initTableViewCell(cell);
  cell->setClipsToBounds(false);
  if (cellStyle() == QWTableViewCellStyleIPhoneForm) cell->detailTextLabel()->setTextAlignment(NSTextAlignmentLeft);
}
Ref<UIView> LongTextRow::newInput(CGRect frame) {
  auto view = make<QWTextView>(frame);
  view->setFont(fontIn(detailTextStyle()));  // the font of read-only rows; style sheets can change it
  view->setBackgroundColor(UIColor::clearColor());
  view->setMaxStretchableHeight(DBL_MAX);
  view->setScrollEnabled(false);
  view->setPlaceholderOffset({10, 8});
  return view;
}
void LongTextRow::prepareInput(const Ref<UIView>& input) {
  setTextView(as<QWTextView>(input));
  textView()->setDelegate(this);
  textView()->setPlaceholder(placeholder());
}
void LongTextRow::showValue() {
  auto text = displayedText();
  if (!equal(textView()->text(), text)) textView()->setTextAnimated(text, false);
}
void LongTextRow::readInput() {
  setValueInObjectProperty(transformToClass(textView()->text(), objectProperty()->type()));
}

// ---- layout

Dictionary LongTextRow::inputTextStyle() {
  auto style = as<NSMutableDictionary>(detailTextStyle()->mutableCopy());
  style->setObjectForKey(box(int64_t(0)), QWDynamicLayoutNumberOfLines);
  if (auto view = as<QWTextView>(input())) style->setObjectForKey(view->font(), QWDynamicLayoutFont);
  return style;
}
// Adds a letter after a trailing line break, so that the last, empty line is measured as well.
String LongTextRow::textToMeasure() const {
  auto text = isInputFocused() ? textView()->text() : displayedText();
  if (!text || !text->length()) return "a";
  return text->hasSuffix("\n") ? text->stringByAppendingString("a") : text;
}
CGRect LongTextRow::inputFrameForColumn(CGRect column, CGFloat line) const {
  return CGRectInset(super::inputFrameForColumn(column, line), -UITextView::margin, 0);
}
String LongTextRow::labelText() const {
  bool isPhone = !isTablet();
  return isPhone && cellStyle() == QWTableViewCellStyleIPhoneForm ? text() : super::labelText();
}
