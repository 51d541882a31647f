#include "framework/Classes/UI/Public/Table/Properties/QWMultiFloatPropertyCellController.h"

#include <algorithm>

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Bindings/Public/UIControl+QWBindings.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/TextParts.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "framework/Classes/UI/Public/Table/Properties/QWNSNumberPropertyCellController.h"

IMPLEMENT(QWMultiFloatPropertyCellController)

using NumbersRow = QWMultiFloatPropertyCellController;

static constexpr int64_t firstTag = 8723;
static constexpr CGFloat lineHeight = 44;

void NumbersRow::postInit() {
  super::postInit();
  setFlags(QWItemViewFlagNone);
  setSize({100, lineHeight});
}
Object NumbersRow::multiFloatValue() const { return multiFloatValue_; }
void NumbersRow::setMultiFloatValue(Object value) {
  change("multiFloatValue", [&] { multiFloatValue_ = value; });
  names_.clear();
  if (value)
    for (auto& name : allPropertyNames(value)) names_.push_back(as<NSString>(name)->utf8());
  std::reverse(names_.begin(), names_.end());
  setSize({100, lineHeight * CGFloat(names_.size() + 1)});
}

// ---- the numbers

NumbersRow::Numbers NumbersRow::enteredNumbers() const {
  Numbers numbers;
  for (auto name = names_.rbegin(); name != names_.rend(); ++name)
    numbers.push_back(unboxed<double>(multiFloatValue_->valueForKey(String(*name))));
  return numbers;
}
void NumbersRow::setNumbers(const Numbers& numbers) {
  for (size_t i = 0; i < std::min(numbers.size(), names_.size()); ++i)
    multiFloatValue_->setValueForKey(box(numbers[i]), String(names_[names_.size() - 1 - i]));
}
// Resets the numbers to 0, otherwise a new property without a value would show those of the previous property.
void NumbersRow::onValueChanged() { setNumbers(Numbers(names_.size())); }
Object NumbersRow::editedValue() const { return objectProperty() ? objectProperty()->value() : value(); }
void NumbersRow::propertyChanged() {
  if (multiFloatValue_) setNumbers(numbersFromValue(editedValue()));
}
void NumbersRow::valueChanged() {
  if (multiFloatValue_) setValueInObjectProperty(valueFromNumbers(enteredNumbers()));
}

// ---- the cell

NumbersRow::Line NumbersRow::lineAt(size_t index) const {
  auto cell = tableViewCell();
  if (!cell) return {};
  auto tag = firstTag + 3 * int64_t(index);
  auto tagged = [&](int64_t tag) { return cell->contentView()->viewWithTag(tag); };
  return {as<UITextField>(tagged(tag)), as<UILabel>(tagged(tag + 1)), as<UILabel>(tagged(tag + 2))};
}
void NumbersRow::initTableViewCell(Cell cell) {
  super::initTableViewCell(cell);
  auto tag = firstTag;
  auto add = [&](const Ref<UIView>& view) {
    view->setTag(tag++);
    view->setAutoresizingMask(UIViewAutoresizingNone);
    cell->contentView()->addSubview(view);
  };
  for (auto& name : names_) {
    auto field = newPropertyField({});
    field->setClearButtonMode(UITextFieldViewModeAlways);
    field->setKeyboardType(UIKeyboardTypeDecimalPad);
    field->setPlaceholder(QWLocalizedStringWithString(name + "_Placeholder"));
    add(field);
    auto label = make<UILabel>(CGRect());
    label->setText(name);
    label->setTextAlignment(NSTextAlignmentRight);
    label->setFont(UIFont::boldSystemFontOfSize(17));
    label->setBackgroundColor(UIColor::clearColor());
    add(label);
    auto value = make<UILabel>(CGRect());
    value->setBackgroundColor(UIColor::clearColor());
    add(value);
  }
}
void NumbersRow::setupCell(Cell cell) {
  unbind();
  super::setupCell(cell);
  for (size_t i = 0; i < names_.size(); ++i)
    if (auto line = lineAt(i); line.field) {
      line.value->setHidden(isEditable());
      line.field->setHidden(!isEditable());
      line.field->setDelegate(isEditable() ? Ref<UITextFieldDelegate>(this) : nullptr);
    }
  rebind();
  setText(objectProperty() ? propertyName() : nullptr);
  setAccessoryType(UITableViewCellAccessoryNone);
  setSelectionStyle(UITableViewCellSelectionStyleNone);
}
void NumbersRow::leaveView(const Ref<UIView>& view) {
  unbind();
  super::leaveView(view);
}
void NumbersRow::performLayout() {
  auto cell = tableViewCell();
  if (!cell) return;
  auto width = cell->contentView()->frame().size.width, half = width / 2;
  cell->textLabel()->setAutoresizingMask(UIViewAutoresizingNone);
  cell->textLabel()->setFrame({{10, 10}, {width - 20, lineHeight}});
  for (size_t i = 0; i < names_.size(); ++i)
    if (auto line = lineAt(i); line.field) {
      auto y = lineHeight * CGFloat(i + 1);
      line.field->setFrame({{half, y}, {width - half - 10, lineHeight}});
      line.value->setFrame(line.field->frame());
      line.name->setFrame({{10, y - 1}, {half - 20, lineHeight}});
    }
  performValidationLayout();
}
CGSize NumbersRow::computeSize() {
  setInvalidatedSize(false);
  return size();
}

// ---- observing the property

void NumbersRow::unbind() { clearBindingsContext(this); }
void NumbersRow::rebind() {
  QWBindingsContext context(this);
  auto path = objectProperty() ? as<NSString>(objectProperty()->keyPath()) : nullptr;
  if (path) bindWithBlock(objectProperty()->object(), path, [this](auto&) { showNumbers(); });
  for (size_t i = 0; i < names_.size(); ++i)
    if (auto field = lineAt(i).field)
      bindEventWithBlock(Ref<UIControl>(field), UIControlEventEditingChanged, [this, i] {
        if (auto editedField = lineAt(i).field) textFieldChanged(editedField);
      });
  showNumbers();
}
// A field that is being edited keeps its text.
void NumbersRow::showNumbers() {
  propertyChanged();
  for (size_t i = 0; i < names_.size(); ++i) {
    auto line = lineAt(i);
    if (!line.field) continue;
    String text = numberText(unboxed<double>(multiFloatValue_->valueForKey(String(names_[i]))));
    line.value->setText(text);
    if (!line.field->isFirstResponder()) line.field->setText(text);
  }
}

// ---- editing. A typed number replaces one part of the value. The other parts are read from the property again,
// because they may have changed.

void NumbersRow::textFieldChanged(TextField field) {
  for (size_t i = 0; i < names_.size(); ++i) {
    if (lineAt(i).field != field) continue;
    auto typedNumber = numberFromTypedText(field->text());
    auto number = typedNumber ? typedNumber->doubleValue() : 0;
    propertyChanged();
    multiFloatValue_->setValueForKey(box(hasMinimumOfOne(names_[i]) ? std::max(number, 1.0) : number),
                                     String(names_[i]));
    return valueChanged();
  }
}
void NumbersRow::textFieldDidEndEditing(TextField) {
  didEndEditing();
  showNumbers();
}
bool NumbersRow::textFieldShouldReturn(TextField field) {
  if (!activateNextResponder()) field->resignFirstResponder();
  return true;
}
