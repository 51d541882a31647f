#include "framework/Classes/UI/Public/Table/Properties/QWOptionTableViewController.h"

#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormSection.h"

IMPLEMENT(QWOptionTableViewController)

using Options = QWOptionTableViewController;

void Options::postInit() {
  super::postInit();
  setValues(make<NSArray>());
  setSelectedIndexes(make<NSMutableArray>());
  setOptionCellStyle(QWTableViewCellStyleValue1);
}
void Options::init(const Array& values, const Array& labels, int64_t selected, UITableViewStyle style) {
  init(values, labels, arrayOf(selected), false, style);
}
void Options::init(const Array& values, const Array& labels, const Array& selected, bool multiSelectionEnabled,
                   UITableViewStyle style) {
  super::init(style);
  if (values) setValues(values);
  if (labels && labels->count() != this->values()->count()) assertionFailure("labels.count != values.count");
  setLabels(labels);
  setStickySelectionEnabled(!multiSelectionEnabled);
  setMultiSelectionEnabled(multiSelectionEnabled);
  if (selected) setSelectedIndexes(as<NSMutableArray>(selected->mutableCopy()));
}
void Options::viewDidLoad() {
  super::viewDidLoad();
  setup();
}

// ---- rows

void Options::setup() {
  std::vector<Object> rows;
  for (uint64_t i = 0; i < values()->count(); ++i) rows.push_back(newOptionRow(i));
  clear();
  addSections(arrayOf(QWFormSection::sectionWithCellControllers(make<NSArray>(std::move(rows)))));
  showCheckMarks();
}
Ref<QWTableViewCellController> Options::newOptionRow(uint64_t index) {
  auto value = values()[index];
  String label = "UNKNOWN";
  if (!labels())
    label = is<NSString>(value) ? as<NSString>(value) : value->description();
  else if (index < labels()->count())
    label = as<NSString>(labels()[index]);

  Ref<QWTableViewCellController> row;
  if (auto create = optionCellControllerCreationBlock()) {
    row = create(label, value);
    row->setFlags(row->flags() | QWItemViewFlagSelectable);
    if (row->selectionStyle() == UITableViewCellSelectionStyleNone)
      row->setSelectionStyle(UITableViewCellSelectionStyleBlue);
  } else {
    row = make<QWTableViewCellController>();
    row->setCellStyle(optionCellStyle());
    row->setComponentsRatio(0);
    row->setText(QWLocalizedStringWithString(label));
  }
  if (!row->name()) row->setName("OptionCell");
  row->setSelectionBlock([list = Weak<Options>(this)](auto& row) {
    if (auto optionList = list.get()) optionList->selectCell(row);
  });
  return row;
}

// ---- selection

int64_t Options::selectedIndex() const {
  auto count = selectedIndexes()->count();
  return count ? unboxed<int64_t>(selectedIndexes()->objectAtIndex(count - 1)) : 0;
}
void Options::showCheckMarks() {
  if (!sections()->count()) return;
  auto rows = as<QWFormSection>(sectionAtIndex(0))->cellControllers();
  for (uint64_t i = 0; i < rows->count(); ++i) {
    auto row = as<QWTableViewCellController>(rows->objectAtIndex(i));
    bool isSelected = selectedIndexes()->containsObject(box(int64_t(i)));
    row->setValue(box(int(isSelected)));
    row->setAccessoryType(isSelected ? UITableViewCellAccessoryCheckmark : UITableViewCellAccessoryNone);
  }
}
void Options::selectCell(const Ref<QWTableViewCellController>& row) {
  auto retainedSelf = self();  // retains the list, because the block may close it
  int64_t index = row->indexPath()->row();
  if (!multiSelectionEnabled()) {
    // The check marks aren't updated, because such a list usually closes after a selection.
    setSelectedIndexes(make<NSMutableArray>(std::vector{box(index)}));
  } else {
    if (selectedIndexes()->containsObject(box(index)))
      selectedIndexes()->removeObject(box(index));
    else
      selectedIndexes()->addObject(box(index));
    showCheckMarks();
  }
  if (auto block = selectionBlock()) block(this, index);
  if (auto delegate = optionTableDelegate().get())
    delegate->optionTableViewControllerDidSelectValueAtIndex(this, index);
}
