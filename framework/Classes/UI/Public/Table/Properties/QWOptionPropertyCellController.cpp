#include "framework/Classes/UI/Public/Table/Properties/QWOptionPropertyCellController.h"

#include <algorithm>

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWPopoverController.h"
#include "framework/Classes/UI/Public/Views/UIBarButtonItem+BlockBasedInterface.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Device/UIDevice.h"

IMPLEMENT(QWOptionPropertyCellController)

using OptionRow = QWOptionPropertyCellController;

void OptionRow::postInit() {
  super::postInit();
  setOptionCellStyle(QWTableViewCellStyleIPhoneForm);
  setInternalBindingContext(format("<%p>_QWOptionPropertyCellController", this));
  setFlags(QWItemViewFlagNone);
}
void OptionRow::dealloc() {
  removeAllBindingsForContext(internalBindingContext());
  super::dealloc();
}

// ---- the options

std::vector<QWOption> optionsOfProperty(const Ref<QWProperty>& property) {
  auto attributes = property ? property->extendedAttributes() : nullptr;
  if (!attributes) return {};
  auto valuesByLabel = attributes->valuesAndLabels();
  auto compare = attributes->sortingBlock();
  if (auto descriptor = attributes->enumDescriptor(); !valuesByLabel && descriptor)
    valuesByLabel = descriptor->valuesAndLabels();
  std::vector<QWOption> options;
  if (valuesByLabel)
    for (auto& key : valuesByLabel->allKeys()) options.push_back({as<NSString>(key), valuesByLabel->objectForKey(key)});
  std::stable_sort(options.begin(), options.end(), [&](const QWOption& a, const QWOption& b) {
    auto first = QWLocalizedStringWithString(a.label), second = QWLocalizedStringWithString(b.label);
    return (compare ? compare(a.value, first, b.value, second) : first->compare(second)) < 0;
  });
  return options;
}
// Both arrays may be empty, for example while the options are still being downloaded.
void OptionRow::setupLabelsAndValues() {
  auto attributes = objectProperty() ? objectProperty()->extendedAttributes() : nullptr;
  if (attributes && !attributes->valuesAndLabels() && !attributes->enumDescriptor())
    assertionFailure(format("No valuesAndLabels or EnumDefinition declared for property %@", objectProperty())->utf8());
  std::vector<Object> labels, values;
  for (auto& option : optionsOfProperty(objectProperty()))
    labels.push_back(option.label), values.push_back(option.value);
  setLabels(make<NSArray>(std::move(labels)));
  setValues(make<NSArray>(std::move(values)));
}
bool OptionRow::multiSelectionEnabled() const {
  auto attributes = objectProperty() ? objectProperty()->extendedAttributes() : nullptr;
  if (!attributes) return false;
  auto descriptor = attributes->enumDescriptor();
  return (descriptor && descriptor->isBitMask()) || attributes->multiSelectionEnabled();
}

// ---- the selected options

static int64_t bitsOfOption(const Array& values, uint64_t index) { return unboxed<int64_t>(values[index]); }
static std::vector<Object> indexesOfSetOptions(const Array& values, int64_t set) {
  std::vector<Object> indexes;
  for (uint64_t i = 0; values && i < values->count(); ++i)
    if (auto bits = bitsOfOption(values, i); bits && (set & bits) == bits) indexes.push_back(box(int64_t(i)));
  return indexes;
}
Array OptionRow::indexesForValue(int64_t bits) const { return make<NSArray>(indexesOfSetOptions(values(), bits)); }

int64_t OptionRow::currentValue() const {
  auto value = objectProperty() ? objectProperty()->value() : Object();
  if (multiSelectionEnabled()) return unboxed<int64_t>(value);
  return values() && value ? int64_t(values()->indexOfObject(value)) : int64_t(NSNotFound);
}
String OptionRow::labelForValue(int64_t value) const {
  if (value < 0 || value == int64_t(NSNotFound)) return localizedForProperty("%@_Placeholder");
  if (!multiSelectionEnabled()) return QWLocalizedStringWithString(as<NSString>(labels()[uint64_t(value)]));
  String text = "";
  for (auto& index : indexesOfSetOptions(values(), value)) {
    if (text->length()) text = text->stringByAppendingString(QWLocalizedStringWithString("_|_"));
    auto label = as<NSString>(labels()[unboxed<uint64_t>(index)]);
    text = text->stringByAppendingString(QWLocalizedStringWithString(label));
  }
  return text;
}

// ---- the row

void OptionRow::onValueChanged() {
  if (!objectProperty()) return;
  setupLabelsAndValues();
  setFixedSize(!isEditable());
  setAccessoryType(isEditable() ? UITableViewCellAccessoryDisclosureIndicator : UITableViewCellAccessoryNone);
  setText(QWLocalizedStringWithString(propertyName()));
  auto attributes = objectProperty()->extendedAttributes();
  setOptionCellControllerCreationBlock(attributes ? attributes->optionCellControllerCreationBlock() : nullptr);
  showSelectedOptions();
  QWBindingsContext context(internalBindingContext());
  if (auto path = as<NSString>(objectProperty()->keyPath()))
    bindWithBlock(objectProperty()->object(), path, [this](auto&) { showSelectedOptions(); });
}
void OptionRow::showSelectedOptions() {
  auto text = labels() ? labelForValue(currentValue()) : String();
  setDetailText(text ? text : " ");
  auto list = optionsViewController();
  if (!list || !list->multiSelectionEnabled()) return;
  list->setSelectedIndexes(make<NSMutableArray>(indexesOfSetOptions(list->values(), currentValue())));
  list->showCheckMarks();
}
void OptionRow::initTableViewCell(Cell cell) {
  super::initTableViewCell(cell);
  if (cellStyle() != QWTableViewCellStyleIPhoneForm) return;
  cell->detailTextLabel()->setNumberOfLines(0);
  cell->detailTextLabel()->setTextAlignment(NSTextAlignmentRight);
}
void OptionRow::setupCell(Cell cell) {
  onValueChanged();
  super::setupCell(cell);
}
void OptionRow::viewDidAppear(const Ref<UIView>& view) {
  super::viewDidAppear(view);
  auto form = containerController();
  if (!form || form->state() != QWViewControllerStateDidAppear) onValueChanged();
}
void OptionRow::setReadOnly(bool readOnly) {
  super::setReadOnly(readOnly);
  setFlags(readOnly ? QWItemViewFlagNone : QWItemViewFlagSelectable);
}

// ---- selecting options

void OptionRow::didSelect() {
  if (!isEditable()) return super::didSelect();
  setupLabelsAndValues();
  auto title = localizedForProperty("%@_NavBarTitle");
  if (title->isEqual(format("%@_NavBarTitle", propertyName()))) title = QWLocalizedStringWithString(propertyName());
  auto table = parentTableViewController();
  auto style = table ? table->style() : UITableViewStyleGrouped;
  auto list = multiSelectionEnabled()
                  ? make<QWOptionTableViewController>(values(), labels(), indexesForValue(currentValue()), true, style)
                  : make<QWOptionTableViewController>(values(), labels(), currentValue(), style);
  setOptionsViewController(list);
  list->setOptionCellStyle(optionCellStyle());
  list->setOptionCellControllerCreationBlock(optionCellControllerCreationBlock());
  list->setTitle(title);
  list->setName(as<NSString>(objectProperty()->keyPath()));
  super::didSelect();
  showOptions(list);
}

void OptionRow::showOptions(const Ref<QWOptionTableViewController>& list) {
  auto container = containerController();
  if (!container) return;
  auto style = presentationStyle();
  if (auto attributes = objectProperty()->extendedAttributes(); attributes && !style)
    style = attributes->presentationStyle();

  std::function<void()> close;
  if (style == QWOptionPresentationStylePopover && view() && isTablet()) {
    auto popover = make<QWPopoverController>(list);
    popover->presentPopoverFromRectInViewPermittedArrowDirectionsAnimated(view()->frame(), view()->superview(),
                                                                          UIPopoverArrowDirectionAny, true);
    close = [weakPopover = Weak<QWPopoverController>(popover)] {
      if (auto popover = weakPopover.get()) popover->dismissPopoverAnimated(true);
    };
  } else if (style == QWOptionPresentationStyleModal) {
    close = [presenter = Weak<UIViewController>(container)] {
      if (auto screen = presenter.get()) screen->dismissModalViewControllerAnimated(true);
    };
    list->setLeftButton(
        barButtonItemWithTitleStyleBlock(QWLocalizedStringWithString("Close"), UIBarButtonItemStyleBordered, close));
    auto navigation = make<UINavigationController>(Ref<UIViewController>(list));
    navigation->setModalPresentationStyle(UIModalPresentationFormSheet);
    container->presentModalViewControllerAnimated(navigation, true);
  } else if (auto navigation = container->navigationController()) {
    navigation->pushViewControllerAnimated(list, true);
    close = [navigation = Weak<UINavigationController>(navigation), weakList = Weak<UIViewController>(list)] {
      auto screens = navigation.get();  // after a second tap, another screen may be in front
      if (screens && screens->topViewController() == weakList.get()) screens->popViewControllerAnimated(true);
    };
  } else {
    QWDebugLog(self(), "%@ has no navigation controller that could show its options", container);
  }
  list->setSelectionBlock([row = Weak<OptionRow>(this), close](auto& list, int64_t index) {
    if (auto optionRow = row.get()) optionRow->applySelection(list, index);
    if (!list->multiSelectionEnabled() && close) close();
  });
}

// Reads the options from the list, because the row may have sorted its own options again after a change of the
// language.
void OptionRow::applySelection(const Ref<QWOptionTableViewController>& list, int64_t index) {
  auto tappedValue = list->values()[uint64_t(index)];
  if (!list->multiSelectionEnabled()) return setValueInObjectProperty(tappedValue);
  int64_t bits = unboxed<int64_t>(tappedValue), set = 0;
  auto currentBits = currentValue();
  for (auto& i : indexesOfSetOptions(list->values(), currentBits))
    set |= bitsOfOption(list->values(), unboxed<uint64_t>(i));
  bool wasSelected = bits && (currentBits & bits) == bits;
  setValueInObjectProperty(box(wasSelected ? set & ~bits : set | bits));
  showSelectedOptions();  // resets the row and the check marks if the property rejected the value
}
