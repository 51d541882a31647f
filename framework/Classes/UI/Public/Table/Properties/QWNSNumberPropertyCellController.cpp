#include "framework/Classes/UI/Public/Table/Properties/QWNSNumberPropertyCellController.h"

#include <algorithm>
#include <cmath>

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Bindings/Public/UIControl+QWBindings.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"

IMPLEMENT(QWNSNumberPropertyCellController)

using NumberRow = QWNSNumberPropertyCellController;

int64_t NumberRow::propertyType() const {
  auto descriptor = objectProperty() ? objectProperty()->descriptor() : nullptr;
  return descriptor ? descriptor->propertyType() : QWClassPropertyDescriptorTypeUnknown;
}
bool NumberRow::isNumber() const {
  return propertyType() >= QWClassPropertyDescriptorTypeInt && propertyType() <= QWClassPropertyDescriptorTypeDouble;
}
bool NumberRow::isBOOL() const {
  return propertyType() == QWClassPropertyDescriptorTypeChar || propertyType() == QWClassPropertyDescriptorTypeBool;
}

String NumberRow::displayedText() const {
  if (isBOOL() && isEditable()) return nullptr;
  if (isBOOL()) return QWLocalizedStringWithString(unboxed<bool>(objectProperty()->value()) ? "YES" : "NO");
  return super::displayedText();  // also for NSNumber objects, which can't be edited here
}

// ---- the cell

void NumberRow::initTableViewCell(Cell cell) {
  super::initTableViewCell(cell);
  auto field = as<UITextField>(cell->contentView()->viewWithTag(inputTag));
  field->setKeyboardType(UIKeyboardTypeDecimalPad);
  if (cellStyle() != QWTableViewCellStyleIPhoneForm) return;
  field->setTextAlignment(NSTextAlignmentRight);
  cell->detailTextLabel()->setTextAlignment(NSTextAlignmentRight);
}
void NumberRow::setupCell(Cell cell) {
  super::setupCell(cell);
  if (isBOOL() && isEditable()) return setUpSwitch(cell);
  setAccessoryView(nullptr);
  if (toggleSwitch()) toggleSwitch()->removeFromSuperview();
}
void NumberRow::leaveView(const Ref<UIView>& view) {
  bool isInColumn = toggleSwitch() && toggleSwitch() != accessoryView();
  if (isInColumn) toggleSwitch()->removeFromSuperview();
  super::leaveView(view);
}

// ---- booleans. Their switch is the accessory view, or lies in the value column.

void NumberRow::setUpSwitch(Cell cell) {
  if (!toggleSwitch()) {
    setToggleSwitch(make<UISwitch>());
    applyStylePropertyName(toggleSwitch(), controllerStyle(), "toggleSwitch");
  }
  bool isInColumn = cellStyle() == QWTableViewCellStyleIPadForm;
  setAccessoryView(isInColumn ? nullptr : toggleSwitch());
  if (isInColumn) cell->contentView()->addSubview(toggleSwitch());
  setFixedSize(true);
  toggleSwitch()->setOnAnimated(unboxed<bool>(objectProperty()->value()), false);
  QWBindingsContext context(this, QWBindingsContextPolicyKeepPreviousBindings);
  bindWithBlock(objectProperty()->object(), as<NSString>(objectProperty()->keyPath()), [this](auto&) { onvalue(); });
  bindEventWithBlock(Ref<UIControl>(toggleSwitch()), UIControlEventValueChanged, [this] { onswitch(); });
}
void NumberRow::onvalue() {
  auto isOn = unboxed<bool>(objectProperty()->value());
  if (isOn != toggleSwitch()->on()) toggleSwitch()->setOnAnimated(isOn, true);
}
double NumberRow::componentsRatio() const {
  bool isSwitch = cellStyle() == QWTableViewCellStyleIPhoneForm && isBOOL() && !objectProperty()->isReadOnly();
  return isSwitch ? 0.3 : super::componentsRatio();
}
void NumberRow::performLayout() {
  super::performLayout();
  auto cell = tableViewCell();
  if (!cell || !toggleSwitch() || toggleSwitch()->superview() != cell->contentView()) return;
  auto insets = contentInsets();
  auto column = contentViewWidth() * componentsRatio() - insets.right - horizontalSpace();
  auto size = toggleSwitch()->frame().size;
  auto y = (cell->contentView()->bounds().size.height - size.height) / 2;
  toggleSwitch()->setFrame({{contentViewWidth() - insets.right - column, y}, size});
}

// ---- numbers

bool NumberRow::isPlaceholderValue(const Object& number) const {
  auto attributes = objectProperty()->extendedAttributes();
  auto placeholder = attributes ? attributes->placeholderValue() : nullptr;
  return placeholder && number && placeholder->isEqual(number);
}
void NumberRow::showValue() {
  if (isPlaceholderValue(objectProperty()->value()))
    textField()->setText("");  // the field then shows its placeholder
  else
    super::showValue();
}

Ref<NSNumber> numberFromTypedText(const String& text) {
  auto typed = text ? text->utf8() : "";
  auto commaPosition = typed.find(',');
  if (commaPosition != typed.npos && typed.find('.') == typed.npos && typed.find(',', commaPosition + 1) == typed.npos)
    typed[commaPosition] = '.';
  auto number = as<NSNumber>(transformToClass(String(typed), &NSNumber::theClass()));
  return number && std::isfinite(number->doubleValue()) ? number : nullptr;
}
template <class T>
static Object clampToRange(const Ref<NSNumber>& number) {
  auto value = number->doubleValue();
  if (value <= double(std::numeric_limits<T>::lowest())) return box(std::numeric_limits<T>::lowest());
  if (value >= double(std::numeric_limits<T>::max())) return box(std::numeric_limits<T>::max());
  return number;
}
static Object clampToType(const Ref<NSNumber>& number, int64_t type) {
  switch (type) {
    case QWClassPropertyDescriptorTypeInt: return clampToRange<int>(number);
    case QWClassPropertyDescriptorTypeShort: return clampToRange<short>(number);
    case QWClassPropertyDescriptorTypeLong:
    case QWClassPropertyDescriptorTypeLongLong: return clampToRange<int64_t>(number);
    case QWClassPropertyDescriptorTypeUnsignedChar: return clampToRange<unsigned char>(number);
    case QWClassPropertyDescriptorTypeUnsignedInt: return clampToRange<unsigned>(number);
    case QWClassPropertyDescriptorTypeUnsignedShort: return clampToRange<unsigned short>(number);
    case QWClassPropertyDescriptorTypeUnsignedLong:
    case QWClassPropertyDescriptorTypeUnsignedLongLong: return clampToRange<uint64_t>(number);
    case QWClassPropertyDescriptorTypeFloat: return clampToRange<float>(number);
    default: return number;
  }
}
void NumberRow::readInput() {
  auto typed = numberFromTypedText(textField()->text());
  auto number = typed ? clampToType(typed, propertyType()) : box(0);
  if (!equal(number, objectProperty()->value())) setValueInObjectProperty(number);
}
bool NumberRow::allowsInsertion(const String& text) const {
  bool hasDecimals =
      propertyType() == QWClassPropertyDescriptorTypeFloat || propertyType() == QWClassPropertyDescriptorTypeDouble;
  return text->utf8().find_first_of(hasDecimals ? "0123456789.," : "0123456789") != std::string::npos;
}
