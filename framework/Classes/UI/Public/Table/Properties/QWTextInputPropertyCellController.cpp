#include "framework/Classes/UI/Public/Table/Properties/QWTextInputPropertyCellController.h"

#include <algorithm>

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Bindings/Public/UIControl+QWBindings.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/Layout/TextStyle.h"
#include "platform/UIKit/Bars/UIToolbar.h"

IMPLEMENT(QWTextInputPropertyCellController)
IMPLEMENT(QWTextFieldPropertyCellController)
IMPLEMENT(QWNSStringPropertyCellController)

using InputRow = QWTextInputPropertyCellController;
using FieldRow = QWTextFieldPropertyCellController;

void InputRow::postInit() {
  super::postInit();
  setFlags(QWItemViewFlagNone);
}

// ---- the cell

Ref<UIView> InputRow::input() const {
  auto cell = tableViewCell();
  return cell ? cell->contentView()->viewWithTag(inputTag) : nullptr;
}
void InputRow::initTableViewCell(Cell cell) {
  super::initTableViewCell(cell);
  cell->setSelectionStyle(UITableViewCellSelectionStyleNone);
  auto newInputView = newInput(cell->contentView()->bounds());
  newInputView->setTag(inputTag);
  newInputView->setHidden(true);
  cell->contentView()->addSubview(newInputView);
  if (cellStyle() != QWTableViewCellStyleIPhoneForm) return;
  cell->detailTextLabel()->setNumberOfLines(0);
  newInputView->setValueForKey(UIColor::colorWithRedGreenBlueAlpha(0.22, 0.33, 0.53, 1), "textColor");
}
void InputRow::setupCell(Cell cell) {
  super::setupCell(cell);
  clearBindingsContext(this);
  setText(labelText());
  auto input = this->input();
  if (input) input->setHidden(!hasInput());
  setFixedSize(!hasInput() || cellStyle() == QWTableViewCellStyleIPhoneForm);
  if (!hasInput()) return observeProperty([this] { setDetailText(displayedText()); });
  setDetailText("");  // the input replaces the detail text
  if (!input) return;
  prepareInput(input);
  observeProperty([this] {
    if (!isInputFocused()) showValue();
  });
}
void InputRow::leaveView(const Ref<UIView>& view) {
  clearBindingsContext(this);
  super::leaveView(view);
}
void InputRow::observeProperty(const std::function<void()>& change) {
  auto property = objectProperty();
  auto path = property ? as<NSString>(property->keyPath()) : nullptr;
  QWBindingsContext context(this, QWBindingsContextPolicyKeepPreviousBindings);
  if (path) bindWithBlock(property->object(), path, [change](auto&) { change(); });
  change();
}

String InputRow::displayedText() const {
  auto property = objectProperty();
  auto text = property ? transformPropertyToClass(property, &NSString::theClass())
                       : transformToClass(value(), &NSString::theClass());
  return as<NSString>(text);
}

// ---- editing

bool InputRow::isInputFocused() const {
  auto input = this->input();
  return input && input->isFirstResponder();
}
void InputRow::setInputToolbar(const Ref<UIToolbar>& toolbar) {
  auto input = this->input();
  if (input && (toolbar || toolbar_)) input->setValueForKey(toolbar, "inputAccessoryView");
  toolbar_ = toolbar;
}
void InputRow::didBeginEditing() {
  setInputToolbar(navigationToolbar());
  scrollToRow();
  super::didBeginEditing();
}
void InputRow::didEndEditing() {
  super::didEndEditing();
  setInputToolbar(nullptr);  // a reused cell passes the field on to another row
  if (hasInput()) showValue();
}

bool InputRow::allowsReplacement(const Object& input, NSRange range, const String& replacement) {
  auto attributes = objectProperty() ? objectProperty()->extendedAttributes() : nullptr;
  if (!attributes) return true;
  auto minimum = attributes->minimumLength(), maximum = attributes->maximumLength();
  auto format = textInputFormatterBlock() ? textInputFormatterBlock() : attributes->textInputFormatterBlock();
  if (format) {
    bool isAllowed = format(input, range, replacement);
    readInput();  // the formatter may have changed the text itself
    return isAllowed;
  }
  auto position = int64_t(range.location);
  if (range.length) return minimum < 0 || position >= minimum;
  return (maximum < 0 || position < maximum) && allowsInsertion(replacement);
}

// ---- layout

bool InputRow::inputSupportsCellStyle() const {
  if (cellStyle() >= QWTableViewCellStyleIPadForm && cellStyle() <= QWTableViewCellStyleSubtitle2) return true;
  assertionFailure(
      "only QWTableViewCellStyleIPadForm, QWTableViewCellStyleIPhoneForm, QWTableViewCellStyleSubtitle2 are supported "
      "for " +
      isa().name());
  return false;
}
CGRect InputRow::inputFrameForColumn(CGRect column, CGFloat line) const {
  constexpr CGFloat padding = 8;  // above and below the text
  return {{column.origin.x, column.origin.y - padding},
          {column.size.width, std::max(column.size.height, line) + 2 * padding}};
}
CGRect InputRow::computeInputFrame() {
  auto insets = contentInsets();
  auto text = labelText();
  auto style = inputTextStyle();
  auto width = contentViewWidth();
  auto heightForWidth = [&](CGFloat columnWidth) {
    return sizeForTextWithStyleConstraintToWidth(textToMeasure(), style, columnWidth).height;
  };
  if (cellStyle() != QWTableViewCellStyleSubtitle2) {
    auto column =
        text ? width * componentsRatio() - insets.right - horizontalSpace() : width - insets.right - insets.left;
    return inputFrameForColumn({{width - insets.right - column, insets.top}, {column, heightForWidth(column)}},
                               lineHeight(style));
  }
  auto title = subtitleTextFrameUsing({text, textStyle(), textToMeasure(), style, image()});
  auto column = width - insets.left - insets.right - (image() ? image()->size().width + horizontalSpace() : 0);
  auto y = text ? CGRectGetMaxY(title) + verticalSpace() : 0;
  auto frame = inputFrameForColumn({{std::max(title.origin.x, insets.left), 0}, {column, heightForWidth(column)}},
                                   lineHeight(style));
  frame.origin.y = std::max(insets.top, y);
  return frame;
}
CGSize InputRow::computeSize() {
  auto size = computeSizeUsingTextDetailTextImage(labelText(), hasInput() ? "" : displayedText(), image());
  setInvalidatedSize(false);
  if (!hasInput() || !inputSupportsCellStyle()) return size;
  constexpr CGFloat overlap = 8;  // the field's padding may overlap the insets of the row
  auto bottom = CGRectGetMaxY(computeInputFrame()) + contentInsets().bottom - overlap;
  return {size.width, std::max(size.height, bottom)};
}
void InputRow::performLayout() {
  super::performLayout();
  auto input = this->input();
  if (!input || !hasInput() || !inputSupportsCellStyle()) return;
  input->setAutoresizingMask(UIViewAutoresizingNone);
  input->setFrame(computeInputFrame());
}

// ---- text fields

Ref<UITextField> newPropertyField(CGRect frame) {
  auto field = make<UITextField>(frame);
  field->setBorderStyle(UITextBorderStyleNone);
  field->setContentVerticalAlignment(UIControlContentVerticalAlignmentCenter);
  field->setClearButtonMode(UITextFieldViewModeWhileEditing);
  field->setAutocorrectionType(UITextAutocorrectionTypeNo);
  return field;
}
Ref<UIView> FieldRow::newInput(CGRect frame) { return newPropertyField(frame); }
void FieldRow::prepareInput(const Ref<UIView>& input) {
  setTextField(as<UITextField>(input));
  textField()->setDelegate(this);
  textField()->setPlaceholder(placeholder());
  QWBindingsContext context(this, QWBindingsContextPolicyKeepPreviousBindings);
  bindEventWithBlock(Ref<UIControl>(textField()), UIControlEventEditingChanged, [this] { readInput(); });
}
void FieldRow::showValue() {
  auto text = displayedText();
  if (!equal(textField()->text(), text)) textField()->setText(text);
}
Dictionary FieldRow::inputTextStyle() {
  auto font = UIFont::systemFontOfSize(17);  // the default, which a style sheet can change
  auto defaultStyle = dictionaryOf({{QWDynamicLayoutFont, font}, {QWDynamicLayoutNumberOfLines, box(int64_t(1))}});
  auto style = as<NSMutableDictionary>(styleForViewWithKeyPathDefaultStyle("textField", defaultStyle)->mutableCopy());
  if (auto field = as<UITextField>(input())) style->setObjectForKey(field->font(), QWDynamicLayoutFont);
  return style;
}

void FieldRow::textFieldDidBeginEditing(TextField field) {
  field->setReturnKeyType(hasNextResponder() ? UIReturnKeyNext : UIReturnKeyDone);
  didBeginEditing();
}
void FieldRow::textFieldDidEndEditing(TextField) { didEndEditing(); }
bool FieldRow::textFieldShouldReturn(TextField field) {
  if (field->returnKeyType() == UIReturnKeyNext)
    activateNextResponder();
  else if (auto block = returnKeyBlock())
    block(this);
  else
    field->resignFirstResponder();
  return true;
}

// ---- strings

void QWNSStringPropertyCellController::initTableViewCell(Cell cell) {
  super::initTableViewCell(cell);
  if (cellStyle() == QWTableViewCellStyleIPhoneForm) cell->detailTextLabel()->setTextAlignment(NSTextAlignmentLeft);
}
String QWNSStringPropertyCellController::displayedText() const {
  return hasInput() ? as<NSString>(objectProperty()->value()) : super::displayedText();
}
String QWNSStringPropertyCellController::labelText() const {
  return cellStyle() == QWTableViewCellStyleIPhoneForm ? nullptr : super::labelText();
}
