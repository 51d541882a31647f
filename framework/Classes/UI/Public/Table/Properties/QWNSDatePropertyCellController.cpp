#include "framework/Classes/UI/Public/Table/Properties/QWNSDatePropertyCellController.h"

#include <map>

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectInvocation.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWPopoverController.h"
#include "framework/Classes/UI/Public/Table/QWTableViewController.h"
#include "platform/UIKit/Bars/UIToolbar.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Device/UIDevice.h"

IMPLEMENT(QWNSDatePropertyCellController)

using DateRow = QWNSDatePropertyCellController;

void DateRow::postInit() {
  super::postInit();
  setFlags(QWItemViewFlagNone);
  setDatePickerMode(QWDatePickerModeDate);
}
void DateRow::dealloc() {
  if (auto sheet = sheet_.get()) sheet->dismissSheetAnimated(true);
  removeAllBindingsForContext(format("Resign_<%p>", this));
  clearBindingsContext(this);
  super::dealloc();
}

// ---- the row

void DateRow::setValue(Object value) {
  super::setValue(value);
  updateFlags();
}
void DateRow::setReadOnly(bool readOnly) {
  super::setReadOnly(readOnly);
  updateFlags();
}
void DateRow::updateFlags() { setFlags(isEditable() ? QWItemViewFlagSelectable : QWItemViewFlagNone); }

void DateRow::onValueChanged() {
  auto property = objectProperty();
  if (!property) return;
  setFixedSize(!isEditable());
  setAccessoryType(isEditable() ? UITableViewCellAccessoryDisclosureIndicator : UITableViewCellAccessoryNone);
  setText(QWLocalizedStringWithString(propertyName()));
  showDate();
  QWBindingsContext context(this);
  if (auto path = as<NSString>(property->keyPath()))
    bindWithBlock(property->object(), path, [this](auto&) { showDate(); });
}
void DateRow::showDate() {
  auto property = objectProperty();
  auto text = property->value() ? as<NSString>(transformPropertyToClass(property, &NSString::theClass()))
                                : localizedForProperty("%@_Placeholder");
  if (!equal(text, detailText())) setDetailText(text);
}
void DateRow::setupCell(Cell cell) {
  onValueChanged();  // the language may have changed
  super::setupCell(cell);
}

// ---- closing the picker when the row is removed or its screen disappears

void DateRow::setView(Ref<UIView> view) {
  super::setView(view);
  if (view || !isEditing_) return;
  performBlockAfterDelay(
      this,
      [this] {
        auto table = parentTableViewController();
        if (!table || table->controllerAtIndexPath(indexPath()) != Object(this)) resignFirstResponder();
      },
      0);
}
void DateRow::setContainerController(Ref<QWCollectionViewController> container) {
  super::setContainerController(container);
  QWBindingsContext context(format("Resign_<%p>", this));
  if (!container) return;
  bindWithBlock(container, "state", [this](const Object& state) {
    auto newState = unboxed<int64_t>(state);
    if (newState == QWViewControllerStateWillDisappear || newState == QWViewControllerStateDidDisappear)
      resignFirstResponder();
  });
}

// ---- the picker

Ref<UIView> DateRow::nextResponder(const Ref<UIView>& after) { return after ? nullptr : Ref<UIView>(tableViewCell()); }

bool DateRow::becomeFirstResponder() {
  if (!isEditable() || !containerController() || !tableViewCell()) return false;
  bool isPhone = !isTablet();
  isPhone ? openSheet() : openPopover();
  scrollToRow();
  return true;
}
void DateRow::resignFirstResponder() {
  if (auto sheet = sheet_.get()) sheet->dismissSheetAnimated(true);
}
void DateRow::endEditing() {
  resignFirstResponder();
  if (auto popover = popover_.get()) popover->dismissPopoverAnimated(true);
}

String DateRow::pickerTitle() const {
  if (!enableNavigationToolbar()) return {};
  auto title = localizedForProperty("%@_NavBarTitle"), name = propertyName();
  return title->isEqual(format("%@_NavBarTitle", name)) ? QWLocalizedStringWithString(name) : title;
}
Ref<QWNSDateViewController> DateRow::newDateController(const String& title) {
  auto dateController = make<QWNSDateViewController>(objectProperty(), datePickerMode());
  dateController->setTitle(title);
  dateController->setDelegate(this);
  return dateController;
}
void DateRow::openPopover() {
  containerController()->view()->endEditing(true);
  auto dateController = newDateController(pickerTitle());
  onBeginEditingUsingViewController(dateController);
  auto popover = make<QWPopoverController>(Ref<UIViewController>(dateController), enableAccessoryView());
  auto cell = tableViewCell();
  popover->presentPopoverFromRectInViewPermittedArrowDirectionsAnimated(
      cell->bounds(), cell, UIPopoverArrowDirectionUp | UIPopoverArrowDirectionDown, true);
  popover_ = popover;
}

// Returns the open sheet with this kind of picker. The weak reference becomes null after the sheet has closed.
static Weak<QWSheetController>& QWNSDateSheetControllersSingleton(const String& kind) {
  static auto& sheetsByKind = *new std::map<std::string, Weak<QWSheetController>>;
  return sheetsByKind[kind->utf8()];
}
// Returns the part of the screen that a translucent toolbar at the bottom doesn't cover.
static CGRect boundsAboveToolbar(const UIViewController& screen) {
  auto view = screen.view();
  auto bounds = view->bounds();
  auto navigation = screen.navigationController();
  if (!navigation || navigation->toolbarHidden() || !navigation->toolbar()->superview()) return bounds;
  auto bar = view->convertRectFromView(navigation->toolbar()->frame(), navigation->toolbar()->superview());
  if (CGRectIntersectsRect(bar, bounds)) bounds.size.height = bar.origin.y - bounds.origin.y;
  return bounds;
}
void DateRow::openSheet() {
  auto& shared = QWNSDateSheetControllersSingleton(format("<%ld>-<%d>", datePickerMode(), enableAccessoryView()));
  auto sheet = shared.get();
  auto title = pickerTitle();
  Ref<QWNSDateViewController> dateController;
  if (sheet) {
    auto content = sheet->contentViewController();
    if (auto navigation = as<UINavigationController>(content)) content = navigation->topViewController();
    dateController = as<QWNSDateViewController>(content);
    dateController->setTitle(title);
    dateController->setDelegate(this);  // notifies the previous row that its editing has ended
  } else {
    dateController = newDateController(title);
    auto content = Ref<UIViewController>(dateController);
    if (enableAccessoryView()) content = make<UINavigationController>(content);
    shared = sheet = make<QWSheetController>(content);
  }
  if (!enableAccessoryView()) dateController->navigationItem()->setTitleView(navigationToolbar());
  onBeginEditingUsingViewController(dateController);
  sheet->setDelegate(this);
  sheet_ = sheet;
  dateController->setProperty(objectProperty());
  if (sheet->visible()) return;
  auto screen = containerController();
  sheet->showFromRectInViewAnimated(boundsAboveToolbar(*screen), screen->view(), true);
}

// ---- begin and end of editing

void DateRow::onBeginEditingUsingViewController(const Ref<QWNSDateViewController>& dateController) {
  isEditing_ = true;
  if (auto callback = onBeginEditingCallback()) callback->execute(dateController);
}
void DateRow::onEndEditing() {
  sheet_ = nullptr;
  if (!std::exchange(isEditing_, false)) return;
  if (auto callback = onEndEditingCallback()) callback->execute(this);
}
void DateRow::dateControllerDelegateChanged(Controller, const Ref<QWNSDateViewControllerDelegate>& next) {
  if (as<DateRow>(Object(next)) != Ref<DateRow>(this)) onEndEditing();
}
