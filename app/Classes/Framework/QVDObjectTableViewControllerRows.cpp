// Implements the rows, cells and headers of an object table.
#include <algorithm>

#include "app/Classes/Framework/QVDNSDictionary+TableViewAttributes.h"
#include "app/Classes/Framework/QVDObjectTableViewController.h"
#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"
#include "platform/Graphics/UIColor.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/Runtime/Log.h"

using Table = QVDObjectTableViewController;
using Row = Ref<QWTableViewCellController>;

// ---- objects

uint64_t Table::numberOfSections() const { return objects_ ? uint64_t(objects_->numberOfSections()) : 0; }
uint64_t Table::numberOfObjectsForSection(int64_t section) const {
  return objects_ ? uint64_t(objects_->numberOfObjectsForSection(section)) : 0;
}
Object Table::objectAtIndexPath(const IndexPath& path) const {
  return objects_ ? objects_->objectAtIndexPath(path) : nullptr;
}
// Null if the table lacks a factory or objects, or if the factory finds no class for the object.
// Callers handle this: the height falls back to the table's rowHeight, the flags to none, and the
// cell to an empty one.
Class* Table::rowClassAt(const IndexPath& path) {
  return factory_ && objects_ ? factory_->controllerClassForIndexPath(path) : nullptr;
}

// The row that belongs to a cell. Both are created together and reused together.
static constexpr Attached<Ref<QWTableViewCellController>> rowOf{"objectRow"};

// The table view returns a cell only for a visible row, and an empty placeholder cell has no row
// attached, so both cases give null.
Row Table::controllerForRowAtIndexPath(const IndexPath& path) const {
  auto cell = tableView() && path ? tableView()->cellForRowAtIndexPath(path) : nullptr;
  return cell ? rowOf(*cell) : nullptr;
}
Ref<QWCollectionCellController> Table::existingController(const IndexPath& path) const {
  return controllerForRowAtIndexPath(path);
}

// ---- parameters for rows and their classes

Dictionary Table::rowParameters(const IndexPath& path, CGSize bounds, UIInterfaceOrientation to) {
  // Every value that goes into the dictionary must be in this struct, because the comparison below
  // decides whether the previous dictionary still fits. The path itself matters only through its
  // style: a hundred rows of one style share a single dictionary.
  RowParameters now{bounds, to, orientation(), tableView()->pagingEnabled(),
                    factory_ ? factory_->styleForIndexPath(path) : nullptr};
  if (lastParameterDictionary_ && now == lastParameters_) return lastParameterDictionary_;
  auto parameters = make<NSMutableDictionary>();
  parameters->setObjectForKey(box(now.bounds), QVDTableViewAttributeBounds);
  parameters->setObjectForKey(box(now.interfaceOrientation), QVDTableViewAttributeInterfaceOrientation);
  parameters->setObjectForKey(box(now.pages), QVDTableViewAttributePagingEnabled);
  parameters->setObjectForKey(box(now.orientation), QVDTableViewAttributeOrientation);
  if (now.style) parameters->setObjectForKey(now.style, QVDTableViewAttributeStyle);
  lastParameters_ = now;
  return lastParameterDictionary_ = parameters;
}
Dictionary Table::rowParameters(const IndexPath& path, const char* key, const Object& more) {
  auto parameters = rowParameters(path, view()->bounds().size, interfaceOrientation());
  if (!key) return parameters;
  // The dictionary is shared with later rows, so the extra entry goes into a copy. Otherwise an
  // animation duration, for example, would also reach rows that are shown without animation.
  auto extended = as<NSMutableDictionary>(parameters->mutableCopy());
  extended->setObjectForKey(more, key);
  return extended;
}

CGFloat Table::heightForRowAtIndexPathInterfaceOrientationSize(const IndexPath& path, UIInterfaceOrientation to,
                                                               CGSize size) {
  // The class computes the size before any row exists. Without a class, or if it doesn't implement
  // the size method, the size stays zero and the table's rowHeight applies.
  auto rowClass = rowClassAt(path);
  bool hasSize = rowClass && rowSizeForObjectWithParams.isImplementedBy(*rowClass);
  auto rowSize = hasSize ? rowSizeForObjectWithParams(*rowClass, objectAtIndexPath(path), rowParameters(path, size, to))
                         : CGSize();
  keepRememberedRowAtTop(path);
  // With orientation 1 the width of the size is the extent along the table: a size of 320 x 80
  // gives 320 then, and 80 otherwise.
  auto height = orientation() == 1 ? rowSize.width : rowSize.height;
  // Zero means "no opinion" and gives rowHeight, while a negative height is raised to 0. A class
  // that wants a row without height must therefore return a negative one.
  return height == 0 ? tableView()->rowHeight() : std::max(0.0, height);
}
CGFloat Table::tableViewHeightForRowAtIndexPath(TableView, const IndexPath& path) {
  return heightForRowAtIndexPathInterfaceOrientationSize(path, interfaceOrientation(), view()->bounds().size);
}
uint64_t Table::flagsForRowAtIndexPath(const IndexPath& path) {
  auto rowClass = rowClassAt(path);
  if (!rowClass) return QWItemViewFlagNone;
  // The row class is told whether the table is editable and decides on the flags itself.
  // Selecting, removing, editing and moving all ask here, so a rule for them belongs in the row
  // class.
  return flagsForObjectWithParams(*rowClass, objectAtIndexPath(path),
                                  rowParameters(path, QVDTableViewAttributeEditable, box(editable())));
}

// Only visible rows are animated. The others get the new parameters in
// tableViewWillDisplayCellForRowAtIndexPath when they appear.
void Table::rotateVisibleCellsWithDuration(double duration) {
  for (auto& each : tableView()->indexPathsForVisibleRows()) {
    auto path = as<NSIndexPath>(each);
    auto row = controllerForRowAtIndexPath(path);
    if (!row) continue;
    auto parameters = rowParameters(path, QVDTableViewAttributeAnimationDuration, box(duration));
    rotateCellWithParamsAnimated(*row, row->tableViewCell(), parameters, true);
  }
}

// ---- cells

String Table::identifierForClass(Class& rowClass) {
  // The map is never destroyed, so the identifiers stay usable while static objects are torn down
  // at exit.
  static auto& identifiers = *new std::map<Class*, String>;
  auto& identifier = identifiers[&rowClass];
  if (!identifier) identifier = format("%@-<%p>-[%@]-<%d>", rowClass.name(), nullptr, "", 0);
  return identifier;
}
Ref<UITableViewCell> Table::newCell(Class& rowClass, const IndexPath& path) {
  // The container and the style are set before loadView, so that the row can use them while it
  // builds its cell.
  auto row = as<QWTableViewCellController>(rowClass.create());
  row->setContainerController(this);
  controllerQVDStyle.set(*row, factory_->styleForIndexPath(path));
  auto cell = as<UITableViewCell>(row->loadView());
  cell->setReuseIdentifier(identifierForClass(rowClass));
  cell->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  if (cell->selectionStyle() != UITableViewCellSelectionStyleNone) row->setSelectionStyle(cell->selectionStyle());
  // From here on the row can be found through its cell. The table keeps no other list of rows.
  rowOf.set(*cell, row);
  return cell;
}
Ref<UITableViewCell> Table::tableViewCellForRowAtIndexPath(TableView table, const IndexPath& path) {
  auto rowClass = rowClassAt(path);
  if (!rowClass) {
    NSLog("Returned nil!");
    return make<UITableViewCell>(UITableViewCellStyleDefault, nullptr);  // stays empty
  }
  // Cells are pooled by row class only. A reused one may come from another style, index path or
  // object, so everything that depends on these is set again below, for new cells too.
  auto cell = table->dequeueReusableCellWithIdentifier(identifierForClass(*rowClass));
  if (!cell) cell = newCell(*rowClass, path);
  auto row = rowOf(*cell);
  // A row created just now passes here as well, so its viewDidDisappear must cope with never
  // having shown an object.
  row->viewDidDisappear();  // ends the display of the previous object

  auto object = objectAtIndexPath(path);
  row->setContainerController(this);
  row->setIndexPath(path);
  bindView(cell, row);
  row->setView(cell);
  // Style and factory setup come before the value, so that they are in place when the row receives
  // its object.
  controllerQVDStyle.set(*row, factory_->styleForIndexPath(path));
  factory_->initializeControllerAtIndexPath(row, path);
  if (row->value() != object) row->setValue(nullptr);  // otherwise an equal object would not replace the old one
  row->setValue(object);
  row->setFlags(flagsForRowAtIndexPath(path));
  row->setupView(cell);
  fetchMoreIfNeededAtIndexPath(path);
  updateNumberOfPages();
  return cell;
}
void Table::tableViewWillDisplayCellForRowAtIndexPath(TableView table, const Ref<UITableViewCell>& cell,
                                                      const IndexPath& path) {
  // UIKit may change the background of a cell after it was returned to the table, so the colour is
  // cleared just before display.
  cell->setBackgroundColor(UIColor::clearColor());
  super::tableViewWillDisplayCellForRowAtIndexPath(table, cell, path);
  // A reused cell may still be arranged for an earlier orientation or size. It is adjusted without
  // animation, since it is only now coming into view.
  if (auto row = rowOf(*cell)) rotateCellWithParamsAnimated(*row, row->tableViewCell(), rowParameters(path), false);
  updateNumberOfPages();
}

void Table::fetchMoreIfNeededAtIndexPath(const IndexPath& path) {
  auto rows = int64_t(numberOfObjectsForSection(path->section()));
  auto more = numberOfObjectsToprefetch();
  // With 50 rows and 10 to prefetch, row 40 fetches nothing (50 < 50 is false), but row 41
  // requests the range {50, 10}. Rows 42 to 49 request the same range again until objects arrive,
  // so repeated requests must be expected.
  if (objects_ && rows < path->row() + more)
    objects_->fetchRangeForSection({uint64_t(rows), uint64_t(more)}, path->section());
}
void Table::scrollViewDidEndDecelerating(ScrollView table) {
  super::scrollViewDidEndDecelerating(table);
  updateCurrentPage();
}

// ---- selecting and editing

IndexPath Table::tableViewWillSelectRowAtIndexPath(TableView, const IndexPath& path) {
  // An empty path makes UIKit refuse the selection, and the row isn't told about the tap.
  if (!(flagsForRowAtIndexPath(path) & QWItemViewFlagSelectable)) return {};
  if (auto row = controllerForRowAtIndexPath(path)) row->willSelectRow();
  return path;
}
void Table::tableViewDidSelectRowAtIndexPath(TableView, const IndexPath& path) {
  // The row's reaction may close this screen and release the table while the call is still
  // running.
  KeepAlive alive(this);
  if (auto row = controllerForRowAtIndexPath(path)) row->didSelectRow();
}

UITableViewCellEditingStyle Table::tableViewEditingStyleForRowAtIndexPath(TableView, const IndexPath& path) {
  bool isRemovable = flagsForRowAtIndexPath(path) & QWItemViewFlagRemovable;
  return isRemovable ? UITableViewCellEditingStyleDelete : UITableViewCellEditingStyleNone;
}
bool Table::tableViewCanEditRowAtIndexPath(TableView, const IndexPath& path) {
  return flagsForRowAtIndexPath(path) & QWItemViewFlagEditable;
}
bool Table::tableViewCanMoveRowAtIndexPath(TableView, const IndexPath& path) {
  return flagsForRowAtIndexPath(path) & QWItemViewFlagMovable;
}
void Table::tableViewCommitEditingStyleForRowAtIndexPath(TableView, UITableViewCellEditingStyle style,
                                                         const IndexPath& path) {
  if (style != UITableViewCellEditingStyleDelete || !objects_) return;
  objects_->removeObjectAtIndexPath(path);
  // The shorter list may now need more objects. With 10 to prefetch, removing row 40 of 50 leaves
  // 49, and 49 < 50 starts a fetch.
  fetchMoreIfNeededAtIndexPath(path);
}
IndexPath Table::tableViewTargetIndexPathForMoveFromRowAtIndexPathToProposedIndexPath(TableView, const IndexPath& from,
                                                                                      const IndexPath& proposed) {
  return objects_ ? objects_->targetIndexPathForMoveFromRowAtIndexPathToProposedIndexPath(from, proposed)
                  : pathAt(0, -1);
}
void Table::tableViewMoveRowAtIndexPathToIndexPath(TableView, const IndexPath& from, const IndexPath& to) {
  if (objects_) objects_->moveObjectFromIndexPathToIndexPath(from, to);
  // The table view has already moved its cells when it calls this. What remains is the index path
  // that each row stored when its cell was filled.
  updateRowIndexPaths();
}

// ---- headers. The header view of a section is created once.

String Table::tableViewTitleForHeaderInSection(TableView, int64_t section) {
  return objects_ ? objects_->headerTitleForSection(section) : nullptr;
}
Ref<UIView> Table::tableViewViewForHeaderInSection(TableView, int64_t section) {
  auto known = headers_.find(section);
  // Only existing views are remembered, so a section that had none is asked again next time. The
  // key is the section number, not its content.
  if (known != headers_.end()) return known->second;
  auto view = objects_ ? objects_->headerViewForSection(section) : nullptr;
  if (view) headers_[section] = view;
  return view;
}
CGFloat Table::tableViewHeightForHeaderInSection(TableView table, int64_t section) {
  auto view = tableViewViewForHeaderInSection(table, section);
  // A view with a height of its own wins, then a title gives 30. A view of height 0 without a
  // title keeps 0, and only a section with neither is left to UIKit.
  if (view && height(*view) > 0) return height(*view);
  constexpr CGFloat titled = 30;
  if (tableViewTitleForHeaderInSection(table, section)) return titled;
  return view ? height(*view) : UITableViewAutomaticDimension;
}
