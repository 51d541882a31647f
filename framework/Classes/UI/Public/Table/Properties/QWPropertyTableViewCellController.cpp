#include "framework/Classes/UI/Public/Table/Properties/QWPropertyTableViewCellController.h"

#include <algorithm>

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWCollection.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "framework/Classes/UI/Private/FrameworkImage.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWAlertView.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormTableViewController.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "platform/UIKit/Text/Keyboard.h"
#include "platform/UIKit/Views/UIImageView.h"

IMPLEMENT(QWPropertyTableViewCellController)

using PropertyRow = QWPropertyTableViewCellController;

void PropertyRow::postInit() {
  super::postInit();
  setCellStyle(QWTableViewCellStyleIPhoneForm);
  setValidationBindingContext(format("<%p>_validation", this));
}
void PropertyRow::dealloc() {
  removeAllBindingsForContext(validationBindingContext());
  NSNotificationCenter::defaultCenter()->removeObserver(this);
  super::dealloc();
}

// ---- the property

void PropertyRow::setValue(Object value) {
  auto previousValue = this->value();
  if (value == previousValue || (value && value->isEqual(previousValue))) return;
  endEditing();  // text that is being typed belongs to the previous property
  if (auto property = as<QWProperty>(value)) setObjectProperty(property);
  pathObserver_.observe(as<QWProperty>(value), this);
  super::setValue(value);
  refreshCell();
}
void PropertyRow::refreshCell() {
  auto cell = tableViewCell();
  if (!cell) return;
  removeValidationMark();  // the mark may be next to a switch that is about to be removed
  setupCell(cell);
  updateValidationMark();
  performLayout();
}
bool PropertyRow::isEditable() const {
  auto property = objectProperty();
  return !readOnly_ && property && property->subObject() && !property->isReadOnly();
}

bool PropertyRow::readOnly() const { return readOnly_; }
void PropertyRow::setReadOnly(bool readOnly) {
  change("readOnly", [&] { readOnly_ = readOnly; });
  if (readOnly) endEditing();
  refreshCell();
  invalidateSize();
}

// Ignores the value if the row has become read-only, for example while a picker was open.
void PropertyRow::setValueInObjectProperty(const Object& value) {
  if (!isEditable()) return;
  bool isValid = isValidValue(value);
  setInvalidButtonVisible(!isValid);
  objectProperty()->setValue(value);
}

// ---- editing

void PropertyRow::endEditing() {
  if (auto cell = tableViewCell()) cell->endEditing(true);
}
void PropertyRow::didBeginEditing() {
  didBecomeFirstResponder();
  NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(
      this, "keyboardDidShow:", UIKeyboardWillShowNotification, nullptr);
}
void PropertyRow::didEndEditing() {
  NSNotificationCenter::defaultCenter()->removeObserverNameObject(this, UIKeyboardWillShowNotification, nullptr);
  didResignFirstResponder();
}

// ---- the cell

void PropertyRow::leaveView(const Ref<UIView>& view) {
  removeValidationMark();
  super::leaveView(view);
}
void PropertyRow::setupView(const Ref<UIView>& view) {
  removeValidationMark();
  super::setupView(view);
  updateValidationMark();
}
void PropertyRow::setupCell(Cell cell) {
  super::setupCell(cell);
  if (readOnly_) cell->setSelectionStyle(UITableViewCellSelectionStyleNone);
  observeProperty();
}
void PropertyRow::observeProperty() {
  QWBindingsContext context(validationBindingContext());
  auto property = objectProperty();
  auto path = property ? as<NSString>(property->keyPath()) : nullptr;
  if (!path) return;
  auto revalidate = [this](auto&) { updateValidationMark(); };
  if (auto form = this->form()) bindWithBlock(form, "validationEnabled", revalidate);
  if (auto type = property->type(); type && type->isKindOf(QWCollection::theClass()))
    bindWithBlock(property->object(), format("%@.count", path), revalidate);
  bindWithBlock(property->object(), path, [this](auto&) {
    updateValidationMark();
    invalidateSize();
  });
}
void PropertyRow::performLayout() {
  super::performLayout();
  performValidationLayout();
}

// ---- validation

Ref<QWFormTableViewController> PropertyRow::form() const {
  return as<QWFormTableViewController>(containerController());
}
bool PropertyRow::isValidValue(const Object& value) const {
  auto attributes = objectProperty() ? objectProperty()->extendedAttributes() : nullptr;
  auto predicate = attributes ? attributes->validationPredicate() : nullptr;
  return !predicate || predicate->evaluateWithObject(value);
}
void PropertyRow::updateValidationMark() {
  setInvalidButtonVisible(objectProperty() && !isValidValue(objectProperty()->value()));
}

String PropertyRow::propertyName() const {
  auto key = objectProperty()->subKeyPath();
  return key ? key : objectProperty()->name();
}
String PropertyRow::localizedForProperty(const char* pattern) const {
  return objectProperty() ? QWLocalizedStringWithString(format(pattern, propertyName())) : "";
}
void PropertyRow::validationInfos(const Object&) {
  auto title = localizedForProperty("%@_Validation_Title"), message = localizedForProperty("%@_Validation_Message");
  if (!title->length() || !message->length()) return;
  auto alert = make<QWAlertView>(title, message);
  alert->addButtonWithTitleAction(QWLocalizedStringWithString("Ok"), nullptr);
  alert->show();
}

// ---- the mark of an invalid value. In the cell, it replaces the accessory view, which returns afterwards. If the
// accessory view is a control, such as a switch, the mark is shown next to it instead.

static constexpr CGFloat markMargin = 8;

void PropertyRow::setInvalidButtonVisible(bool visible) {
  auto cell = tableViewCell();
  auto form = this->form();
  if (!cell || !form) return;
  bool showsMark = visible && form->validationEnabled();
  if (showsMark == (markPosition_ != MarkPosition::None)) return;
  showsMark ? showValidationMark(cell) : removeValidationMark();
  layoutCell(cell);
}

// In grouped tables on a tablet, cells may have a margin beside their content, in which the mark fits.
PropertyRow::MarkPosition PropertyRow::positionForValidationMark(Cell cell) const {
  if (is<UIControl>(accessoryView())) return MarkPosition::BesideAccessory;
  auto table = parentTableView();
  bool isInGroups = table && table->style() == UITableViewStyleGrouped;
  bool hasMargin = isInGroups && isTablet() && cell->contentView()->frame().origin.x > 0;
  return hasMargin ? MarkPosition::InMargin : MarkPosition::AsAccessory;
}
void PropertyRow::showValidationMark(Cell cell) {
  if (!validationImageView()) {
    auto view = make<UIImageView>();
    view->setImage(frameworkImage("form-icon-invalid"));
    view->setContentMode(UIViewContentModeRight);
    setValidationImageView(view);
  }
  markPosition_ = positionForValidationMark(cell);
  auto rect = rectForValidationButtonWithCell(cell);
  if (markPosition_ == MarkPosition::AsAccessory)
    rect.size.width += markMargin;  // adds a gap between the value and the mark
  validationImageView()->setFrame(rect);
  if (markPosition_ != MarkPosition::AsAccessory) cell->addSubview(validationImageView());
  updateAccessory();
}
void PropertyRow::removeValidationMark() {
  if (std::exchange(markPosition_, MarkPosition::None) == MarkPosition::None) return;
  updateAccessory();
  validationImageView()->removeFromSuperview();
}
Ref<UIView> PropertyRow::accessoryViewInCell() const {
  return markPosition_ == MarkPosition::AsAccessory ? validationImageView() : accessoryView();
}
CGFloat PropertyRow::accessoryWidth() const {
  auto width = super::accessoryWidth();
  return markPosition_ == MarkPosition::BesideAccessory
             ? width + validationImageView()->frame().size.width + 2 * markMargin
             : width;
}

CGRect PropertyRow::rectForValidationButtonWithCell(Cell cell) const {
  auto image = validationImageView() ? validationImageView()->image() : nullptr;
  if (!image) return {};
  auto size = image->size(), cellSize = cell->frame().size;
  auto margin = cell->contentView()->frame().origin.x;
  auto x = cellSize.width - std::max(size.width, margin) / 2 - size.width / 2;
  if (auto accessory = accessoryView(); accessory && markPosition_ == MarkPosition::BesideAccessory)
    x = accessory->frame().origin.x - markMargin - size.width;
  return CGRectIntegral({{x, (cellSize.height - size.height) / 2}, size});
}
void PropertyRow::performValidationLayout() {
  auto cell = tableViewCell();
  if (cell && (markPosition_ == MarkPosition::InMargin || markPosition_ == MarkPosition::BesideAccessory))
    validationImageView()->setFrame(rectForValidationButtonWithCell(cell));
}
