#include "app/Classes/Framework/QVDManagedTableViewController.h"

#include <algorithm>

#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Graphics/UIColor.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/UIKit/Device/UIScreen.h"

IMPLEMENT(QVDTableSection)
IMPLEMENT(QVDManagedTableViewController)

using Managed = QVDManagedTableViewController;
using Row = Ref<QWTableViewCellController>;

// ---- a section

void QVDTableSection::init() {
  cellControllers_ = make<NSMutableArray>();
  canMoveRowsOut_ = canMoveRowsIn_ = true;
}
void QVDTableSection::init(const Array& cellControllers) {
  QVDTableSection::init();
  cellControllers_->addObjectsFromArray(cellControllers);
}
void QVDTableSection::insertCellControllerAtIndex(const Ref<QWTableViewCellController>& row, uint64_t index) {
  cellControllers()->insertObjectAtIndex(row, index);
}
void QVDTableSection::removeCellControllerAtIndex(uint64_t index) { cellControllers()->removeObjectAtIndex(index); }

// ---- the screen

void Managed::postInit() {
  super::postInit();
  setStyle(UITableViewStyleGrouped);
}
void Managed::dealloc() {
  clear();
  super::dealloc();
}
void Managed::viewDidLoad() {
  super::viewDidLoad();
  setup();
}
void Managed::viewDidUnload() {
  super::viewDidUnload();
  clear();
}
void Managed::viewDidAppear(bool animated) {
  super::viewDidAppear(animated);
  notifiesCellControllersForVisibleRows();
}

// ---- sections

Ref<NSMutableArray> Managed::sections() const {
  if (!tableSections_) tableSections_ = make<NSMutableArray>();
  return tableSections_;
}
void Managed::setSections(Ref<NSMutableArray> sections) {
  change("sections", [&] { tableSections_ = sections; });
}
Ref<QVDTableSection> Managed::sectionAtIndex(uint64_t index) const {
  return tableSections_ ? as<QVDTableSection>(tableSections_->objectAtIndex(index)) : nullptr;
}
void Managed::addSection(const Ref<QVDTableSection>& section) {
  sections()->addObject(section);
  for (auto& each : section->cellControllers()) {
    auto row = as<QWTableViewCellController>(each);
    row->setContainerController(this);
    if (!rowKey(*row)) continue;
    if (row->value()) storeValue(row);
    observedRows_.push_back(row);
    row->addObserverForKeyPathOptionsContext(this, "value", NSKeyValueObservingOptionNew);
  }
  updateRows();
}
Ref<QVDTableSection> Managed::addSectionWithCellControllers(const Array& rows, const String& headerTitle,
                                                            const String& footerTitle) {
  auto section = make<QVDTableSection>(rows);
  section->setHeaderTitle(headerTitle);
  section->setFooterTitle(footerTitle);
  addSection(section);
  return section;
}
void Managed::removeSectionAtIndex(uint64_t index) {
  sections()->removeObjectAtIndex(index);
  updateRows();
  if (auto table = tableView())
    table->deleteSectionsWithRowAnimation(make<NSIndexSet>(index), UITableViewRowAnimationLeft);
}
void Managed::clear() {
  setSections(nullptr);
  setPValuesForKeys(nullptr);
  updateRows();
}

// ---- rows

// Passes the current rows to the base class, updates their index paths, and stops observing rows that were removed.
void Managed::updateRows() {
  Sections all;
  for (uint64_t s = 0; s < numberOfSections(); ++s) {
    auto& rows = all.emplace_back();
    for (auto& row : sectionAtIndex(s)->cellControllers()) rows.push_back(as<QWTableViewCellController>(row));
  }
  setSectionsToControllers(std::move(all));
  updateItemViewControllersVisibleViewsIndexPath();
  std::erase_if(observedRows_, [this](auto& row) {
    if (containsController(row)) return false;
    row->removeObserverForKeyPath(this, "value");
    return true;
  });
}

Row Managed::cellControllerForIndexPath(const IndexPath& path) const {
  auto row = as<QWTableViewCellController>(section(path->section())->cellControllers()->objectAtIndex(path->row()));
  row->setIndexPath(path);
  return row;
}

static Array pathsIn(NSRange rows, uint64_t section) {
  std::vector<Object> paths;
  for (auto row = rows.location; row < rows.end(); ++row)
    paths.push_back(NSIndexPath::indexPathForRowInSection(int64_t(row), int64_t(section)));
  return make<NSArray>(std::move(paths));
}
static UITableViewRowAnimation fade(bool animated) {
  return animated ? UITableViewRowAnimationFade : UITableViewRowAnimationNone;
}
void Managed::insertCellControllerAtIndexInSectionAnimated(const Row& row, uint64_t index, uint64_t section,
                                                           bool animated) {
  insertCellControllersAtIndexInSectionAnimated(arrayOf(row), index, section, animated);
}
void Managed::removeCellControllerAtIndexInSectionAnimated(uint64_t index, uint64_t section, bool animated) {
  removeCellControllersInRangeInSectionAnimated({index, 1}, section, animated);
}
void Managed::insertCellControllersAtIndexInSectionAnimated(const Array& rows, uint64_t index, uint64_t section,
                                                            bool animated) {
  NSRange range{index, rows->count()};
  sectionAtIndex(section)->cellControllers()->insertObjectsAtIndexes(rows, make<NSIndexSet>(range));
  for (auto& row : *rows) as<QWTableViewCellController>(row)->setContainerController(this);
  updateRows();
  if (auto table = tableView()) table->insertRowsAtIndexPathsWithRowAnimation(pathsIn(range, section), fade(animated));
}
void Managed::removeCellControllersInRangeInSectionAnimated(NSRange range, uint64_t section, bool animated) {
  sectionAtIndex(section)->cellControllers()->removeObjectsAtIndexes(make<NSIndexSet>(range));
  updateRows();
  if (auto table = tableView()) table->deleteRowsAtIndexPathsWithRowAnimation(pathsIn(range, section), fade(animated));
}
void Managed::removeCellControllerAtIndexPath(const IndexPath& path) {
  section(path->section())->removeCellControllerAtIndex(uint64_t(path->row()));
  updateRows();
}
void Managed::moveCellControllerFromIndexPathToIndexPath(const IndexPath& from, const IndexPath& to) {
  auto row = cellControllerForIndexPath(from);
  section(from->section())->removeCellControllerAtIndex(uint64_t(from->row()));
  section(to->section())->insertCellControllerAtIndex(row, uint64_t(to->row()));
  updateRows();
}

// ---- values

MutableDictionary Managed::pValuesForKeys() const {
  if (!values_) values_ = make<NSMutableDictionary>();
  return values_;
}
void Managed::setPValuesForKeys(MutableDictionary values) {
  change("pValuesForKeys", [&] { values_ = values; });
}
void Managed::storeValue(const Row& row) {
  if (auto value = row->value())
    pValuesForKeys()->setObjectForKey(value, rowKey(*row));
  else
    pValuesForKeys()->removeObjectForKey(rowKey(*row));
}
void Managed::observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object,
                                                          const NSKeyValueChange& change, const void* context) {
  auto row = as<QWTableViewCellController>(object);
  if (!row || std::find(observedRows_.begin(), observedRows_.end(), row) == observedRows_.end())
    return super::observeValueForKeyPathOfObjectChangeContext(keyPath, object, change, context);
  storeValue(row);
  if (auto currentDelegate = managedTableViewDelegate())
    currentDelegate->tableViewControllerCellControllerValueDidChange(this, row);
}

// ---- partners

void Managed::partnerImagePressed(const Object& sender) {
  auto pressed = as<UIView>(sender);
  auto tag = pressed ? pressed->tag() : 0;
  if (tag != 1 && tag != 2) return;
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(tag == 1 ? "showPartner1" : "showPartner2",
                                                                    nullptr);
}
void Managed::addPartners() {
  auto third = UIScreen::mainScreen()->bounds().size.width / 3;
  auto rows = arrayOf(make<QWTableViewCellController>(), make<QWTableViewCellController>());
  for (auto& row : rows) setRowHeight(*as<QWTableViewCellController>(row), third);
  sections()->addObject(make<QVDTableSection>(rows));
}

// ---- table data source and delegate

uint64_t Managed::numberOfSections() const { return tableSections_ ? tableSections_->count() : 0; }
uint64_t Managed::numberOfObjectsForSection(int64_t section) const {
  return uint64_t(section) < numberOfSections() ? this->section(section)->cellControllers()->count() : 0;
}
int64_t Managed::numberOfSectionsInTableView(TableView) {
  updateRows();  // includes rows that were added directly to a section's list
  return int64_t(numberOfSections());
}
int64_t Managed::tableViewNumberOfRowsInSection(TableView, int64_t section) {
  return int64_t(numberOfObjectsForSection(section));
}
CGFloat Managed::tableViewHeightForRowAtIndexPath(TableView table, const IndexPath& path) {
  auto row = cellControllerForIndexPath(path);
  if (!heightForRow(*row)) row->setSizeNotifyingContainerForUpdate({320, table->rowHeight()}, false);
  return heightForRow(*row);
}

// The cell gets its background and rotation before the row sets it up.
Ref<UIView> Managed::dequeueReusableViewWithIdentifierForIndexPath(const String& identifier, const IndexPath& path) {
  Ref<UIView> cell = tableView()->dequeueReusableCellWithIdentifier(identifier);
  if (!cell) cell = cellControllerForIndexPath(path)->loadView();
  cell->setBackgroundColor(UIColor::clearColor());
  rotateSubViewsForCell(cell);
  return cell;
}
Ref<UITableViewCell> Managed::tableViewCellForRowAtIndexPath(TableView, const IndexPath& path) {
  return as<UITableViewCell>(createViewAtIndexPath(path));
}

IndexPath Managed::tableViewWillSelectRowAtIndexPath(TableView, const IndexPath& path) {
  return cellControllerForIndexPath(path)->willSelectRow();
}
void Managed::tableViewDidSelectRowAtIndexPath(TableView table, const IndexPath& path) {
  KeepAlive alive(this);
  auto row = cellControllerForIndexPath(path);
  super::tableViewDidSelectRowAtIndexPath(table, path);
  row->didSelectRow();
}

// ---- editing

UITableViewCellEditingStyle Managed::tableViewEditingStyleForRowAtIndexPath(TableView, const IndexPath& path) {
  return isRemovable(*cellControllerForIndexPath(path)) ? UITableViewCellEditingStyleDelete
                                                        : UITableViewCellEditingStyleNone;
}
bool Managed::tableViewCanEditRowAtIndexPath(TableView, const IndexPath& path) {
  return isEditable(*cellControllerForIndexPath(path));
}
bool Managed::tableViewCanMoveRowAtIndexPath(TableView, const IndexPath& path) {
  return isMovable(*cellControllerForIndexPath(path));
}
void Managed::tableViewCommitEditingStyleForRowAtIndexPath(TableView table, UITableViewCellEditingStyle style,
                                                           const IndexPath& path) {
  if (style != UITableViewCellEditingStyleDelete) return;
  auto row = cellControllerForIndexPath(path);
  if (auto currentDelegate = managedTableViewDelegate())
    currentDelegate->tableViewControllerCellControllerDidDelete(this, row);
  updateRows();
  if (!containsController(row)) return;  // the delegate has removed the row or rebuilt the table
  auto currentPath = row->indexPath();
  removeCellControllerAtIndexPath(currentPath);
  table->deleteRowsAtIndexPathsWithRowAnimation(arrayOf(currentPath), UITableViewRowAnimationLeft);
  if (!numberOfObjectsForSection(currentPath->section())) removeSectionAtIndex(uint64_t(currentPath->section()));
}

// A row can be dropped at the end of a section, or at the position of an editable row.
IndexPath Managed::tableViewTargetIndexPathForMoveFromRowAtIndexPathToProposedIndexPath(TableView,
                                                                                        const IndexPath& from,
                                                                                        const IndexPath& proposed) {
  bool leaves = from->section() != proposed->section();
  if (leaves && !(section(from->section())->canMoveRowsOut() && section(proposed->section())->canMoveRowsIn()))
    return from;
  bool isAtEnd = uint64_t(proposed->row()) >= numberOfObjectsForSection(proposed->section());
  return isAtEnd || isEditable(*cellControllerForIndexPath(proposed)) ? proposed : from;
}
void Managed::tableViewMoveRowAtIndexPathToIndexPath(TableView, const IndexPath& from, const IndexPath& to) {
  moveCellControllerFromIndexPathToIndexPath(from, to);
  if (auto currentDelegate = managedTableViewDelegate())
    currentDelegate->tableViewControllerCellControllerDidMoveFromIndexPathToIndexPath(this, from, to);
}

// ---- headers and footers

String Managed::tableViewTitleForHeaderInSection(TableView, int64_t s) { return section(s)->headerTitle(); }
String Managed::tableViewTitleForFooterInSection(TableView, int64_t s) { return section(s)->footerTitle(); }
Ref<UIView> Managed::tableViewViewForHeaderInSection(TableView, int64_t s) { return section(s)->headerView(); }
Ref<UIView> Managed::tableViewViewForFooterInSection(TableView, int64_t s) { return section(s)->footerView(); }

static CGFloat heightOf(const Ref<UIView>& view) { return view ? height(*view) : UITableViewAutomaticDimension; }
CGFloat Managed::tableViewHeightForHeaderInSection(TableView, int64_t s) { return heightOf(section(s)->headerView()); }
CGFloat Managed::tableViewHeightForFooterInSection(TableView, int64_t s) { return heightOf(section(s)->footerView()); }
