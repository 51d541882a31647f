/*
 * Turns a flat collection into the rows of a table. A collection controller of its own reports
 * changes of the flat collection, which update a list with one column controller per object. The
 * objects are then regrouped into arrays, and the rows that differ are replaced in a second
 * collection, which the inherited table shows. Callbacks therefore arrive from two collection
 * controllers, and the overrides first check which one is calling. Changes that come at a bad
 * moment only set a flag, and the grid is later rebuilt from the flat collection.
 */
#include "framework/Classes/UI/Public/Grid/QWGridCollectionViewController.h"

#include <algorithm>
#include <cmath>

#include "framework/Classes/UI/Public/Grid/QWGridTableViewCellController.h"

IMPLEMENT(QWGridCollectionViewController)

using Column = Ref<QWTableViewCellController>;

// ---- creation and destruction

void QWGridCollectionViewController::postInit() {
  super::postInit();
  // A vertical table shows 5 rows with 2 objects each, a horizontal one 2 rows with 5 objects
  // each.
  size_ = {5, 2};
}
void QWGridCollectionViewController::dealloc() {
  // The accessor hands this controller out, so it may outlive the grid and must no longer report
  // to it.
  if (linearCollectionController_) linearCollectionController_->setDelegate(nullptr);
  super::dealloc();
}
void QWGridCollectionViewController::setupWithCollectionFactory(const Ref<QWCollection>& collection,
                                                                const Ref<QWCollectionCellControllerFactory>& factory) {
  // After a second setup, isLinearCollectionController would take reports about the former
  // collection for changes of the rows.
  if (linearCollectionController_) linearCollectionController_->setDelegate(nullptr);
  linearCollection_ = collection;
  subControllersFactory_ = factory;
  // The column controllers must exist before updateGridArray adds rows, because the rows look them
  // up by position.
  createSubControllers();
  linearCollectionController_ = make<QWCollectionController>(collection);
  linearCollectionController_->setDelegate(this);
  // Starts empty, so updateGridArray finds no unchanged rows and adds all of them.
  objectsAsGrid_ = make<QWArrayCollection>();
  super::setupWithCollectionFactory(objectsAsGrid_, factory);
  updateGridArray();
}

Ref<QWCollection> QWGridCollectionViewController::linearCollection() const { return linearCollection_; }
Ref<QWCollectionController> QWGridCollectionViewController::linearCollectionController() const {
  return linearCollectionController_;
}
Ref<QWArrayCollection> QWGridCollectionViewController::objectsAsGrid() const { return objectsAsGrid_; }
Ref<NSMutableArray> QWGridCollectionViewController::subControllers() const { return subControllers_; }
Ref<QWCollectionCellControllerFactory> QWGridCollectionViewController::subControllersFactory() const {
  return subControllersFactory_;
}

// ---- columns

int64_t QWGridCollectionViewController::numberOfColumns() const {
  // The minimum of 1 keeps the divisions by the number of columns valid, even for an empty size.
  return std::max<int64_t>(1, int64_t(orientation() ? size_.width : size_.height));
}
Column QWGridCollectionViewController::subControllerForRowColumn(int64_t row, int64_t column) const {
  // With 2 columns, row 3 and column 1 lead to object 7. In an incomplete last row the index can
  // exceed the list, which gives null.
  auto i = row * numberOfColumns() + column;
  return subControllers_ && i >= 0 && i < int64_t(subControllers_->count())
             ? as<QWTableViewCellController>(subControllers_[size_t(i)])
             : nullptr;
}

Column QWGridCollectionViewController::newSubController(const Object& object, int64_t index) {
  // The factory sees the position in the flat collection. The row replaces this path with its own
  // in updateViewControllers.
  auto path = pathAt(index, 0);
  auto controller = as<QWTableViewCellController>(subControllersFactory_->controllerForObjectAtIndexPath(object, path));
  if (!controller)
    controller = make<QWTableViewCellController>();  // no rule accepts the object, so the column stays empty
  controller->setContainerController(this);
  controller->setValue(object);
  controller->setIndexPath(path);
  return controller;
}
// The controller may still have a cell on the screen, so it is told about the disappearance before
// it loses the view.
static void detachColumn(const Object& column) {
  auto controller = as<QWTableViewCellController>(column);
  controller->viewDidDisappear();
  controller->setView(nullptr);
}
void QWGridCollectionViewController::createSubControllers() {
  // The new, empty list is in place before the former controllers are detached, so a lookup in the
  // meantime returns null and not a detached controller.
  auto previous = std::exchange(subControllers_, make<NSMutableArray>());
  if (previous) std::for_each(previous->begin(), previous->end(), detachColumn);
  // The loop uses a copy, so it isn't disturbed if creating a controller changes the collection.
  // The count before each insertion is the index of the new controller.
  auto objects = linearCollection_->allObjects()->copied();
  for (auto& object : objects) subControllers_->addObject(newSubController(object, int64_t(subControllers_->count())));
}

// Creates the controller of a whole row, whose object is an array from objectsGroupedByRow. The
// factory isn't asked here, as it is for the columns.
Ref<QWCollectionCellController> QWGridCollectionViewController::createsControllerForObjectAtIndexPath(
    const Object& object, const IndexPath&) {
  if (!is<NSArray>(object)) {
    assertionFailure("invalid object class");
    return {};
  }
  auto row = make<QWGridTableViewCellController>();
  row->setNumberOfColumns(numberOfColumns());
  return row;
}

// ---- rows. After a change, all rows from the first different one are replaced, in a single update of the table.

static bool haveSameObjects(const Array& one, const Array& other) {
  // Compares identities, so a row is also replaced when an object gives way to an equal one. Rows
  // of different length differ, too.
  return std::equal(one->begin(), one->end(), other->begin(), other->end(),
                    [](auto& a, auto& b) { return a.root() == b.root(); });
}
Array QWGridCollectionViewController::objectsGroupedByRow() const {
  auto objects = linearCollection_->allObjects()->copied();
  auto columns = uint64_t(numberOfColumns());
  auto rows = make<NSMutableArray>();
  // The last row takes what is left: 5 objects in 2 columns give rows of 2, 2 and 1.
  for (uint64_t from = 0; from < objects->count(); from += columns)
    rows->addObject(objects->subarrayWithRange({from, std::min(columns, objects->count() - from)}));
  return rows;
}
void QWGridCollectionViewController::updateGridArray() {
  auto rows = objectsGroupedByRow(), currentRows = objectsAsGrid_->allObjects();
  // If c is removed from the rows [a b] [c d] [e], the new rows are [a b] [d e]. One row is
  // unchanged, the two after it are removed and one is added.
  uint64_t unchangedRows = 0;
  while (unchangedRows < currentRows->count() && unchangedRows < rows->count() &&
         haveSameObjects(as<NSArray>(currentRows[unchangedRows]), as<NSArray>(rows[unchangedRows])))
    ++unchangedRows;
  // Evaluated once for both calls, because beginUpdates and endUpdates must be paired.
  bool isShown = isViewDisplayed() && tableViewHasBeenReloaded();
  isRegrouping_ = true;
  if (isShown) tableView()->beginUpdates();
  // The old rows go first, because the new ones are appended and must directly follow the
  // unchanged rows.
  if (auto count = currentRows->count(); unchangedRows < count)
    objectsAsGrid_->removeObjectsAtIndexes(make<NSIndexSet>(NSRange{unchangedRows, count - unchangedRows}));
  if (auto count = rows->count(); unchangedRows < count)
    objectsAsGrid_->addObjectsFromArray(rows->subarrayWithRange({unchangedRows, count - unchangedRows}));
  if (isShown) runDeferringChanges([&] { tableView()->endUpdates(); });
  isRegrouping_ = false;
  // Needs the final rows, since setting the path notifies observers that compare it with their
  // position.
  updateSelectedObject();
  // Changes that were deferred in the meantime are in the flat collection but not yet in the
  // columns. While the table is still busy, this is left to reloadForDeferredChanges.
  if (hasDeferredObjectChanges_ && !isBusy()) rebuildGrid();
}

// ---- objects. Changes that are reported while the table is busy or the rows are being replaced are deferred.

void QWGridCollectionViewController::rebuildGrid() {
  // Cleared first, because updateGridArray would otherwise call this method again and again.
  hasDeferredObjectChanges_ = false;
  createSubControllers();
  updateGridArray();
  forEachController([](auto& row, int64_t, int64_t) {  // rows with the same objects have new column controllers, too
    if (auto gridRow = as<QWGridTableViewCellController>(row)) gridRow->updateViewControllers();
  });
}
// Returns true if the caller must leave columns and rows alone. The details of the change are
// dropped, which is fine because rebuildGrid reads the whole collection again.
bool QWGridCollectionViewController::deferObjectChangesIfBusy() {
  if (!isBusy() && !isRegrouping_) return false;
  // During regrouping alone no reload is requested, as updateGridArray checks the flag at its end.
  if (isBusy()) reloadWhenIdle();
  return hasDeferredObjectChanges_ = true;
}
void QWGridCollectionViewController::reloadForDeferredChanges() {
  // The rows are brought up to date before the base class handles its own deferred changes.
  if (hasDeferredObjectChanges_) rebuildGrid();
  super::reloadForDeferredChanges();
}

bool QWGridCollectionViewController::objectControllerReloadData(From from) {
  if (!isLinearCollectionController(from)) return super::objectControllerReloadData(from);
  if (!deferObjectChangesIfBusy()) rebuildGrid();
  return true;
}
void QWGridCollectionViewController::objectControllerDidBeginUpdating(From from) {
  // Insertions and removals set this flag, even if they are deferred, and the end of the batch
  // reads it.
  isLinearCollectionController(from) ? void(batchHasObjectChanges_ = false)
                                     : super::objectControllerDidBeginUpdating(from);
}
void QWGridCollectionViewController::objectControllerDidEndUpdating(From from) {
  if (!isLinearCollectionController(from)) return super::objectControllerDidEndUpdating(from);
  // All objects may have been replaced at once, which is reported as a batch without insertions and removals. So such a
  // batch reloads everything.
  if (!batchHasObjectChanges_) objectControllerReloadData(from);
}
void QWGridCollectionViewController::objectControllerInsertObjectsAtIndexPaths(From from, const Array& objects,
                                                                               const Array& paths) {
  if (!isLinearCollectionController(from))
    return super::objectControllerInsertObjectsAtIndexPaths(from, objects, paths);
  batchHasObjectChanges_ = true;
  if (deferObjectChangesIfBusy()) return;
  for (size_t i = 0; i < paths->count(); ++i) {
    // The insertions happen one by one, so each index counts the objects inserted before it. An
    // index beyond the end appends the controller.
    auto index = std::min(uint64_t(as<NSIndexPath>(paths[i])->row()), subControllers_->count());
    subControllers_->insertObjectAtIndex(newSubController(objects[i], int64_t(index)), index);
  }
  updateGridArray();
}
void QWGridCollectionViewController::objectControllerRemoveObjectsAtIndexPaths(From from, const Array& objects,
                                                                               const Array& paths) {
  if (!isLinearCollectionController(from))
    return super::objectControllerRemoveObjectsAtIndexPaths(from, objects, paths);
  batchHasObjectChanges_ = true;
  if (deferObjectChangesIfBusy()) return;
  // The indexes refer to the list before the removal, so they are collected and removed at once.
  // Removing 1 and then 2 separately would hit the former object 3.
  auto removedIndexes = make<NSMutableIndexSet>();
  for (auto& path : paths) removedIndexes->addIndex(uint64_t(as<NSIndexPath>(path)->row()));
  auto removed = subControllers_->objectsAtIndexes(removedIndexes);
  subControllers_->removeObjectsAtIndexes(removedIndexes);
  std::for_each(removed->begin(), removed->end(), detachColumn);
  updateGridArray();
}

// ---- the selected object

IndexPath QWGridCollectionViewController::gridItemSelectedIndexPath() const { return gridItemSelectedIndexPath_; }
void QWGridCollectionViewController::setGridItemSelectedIndexPath(IndexPath path) {
  // The column is the third part of the path, after section and row. The object is remembered as
  // well, so that updateSelectedObject can find it after a move. A null path clears both.
  auto column = path ? subControllerForRowColumn(path->row(), path->indexAtPosition(2)) : nullptr;
  selectedObject_ = column ? column->value() : nullptr;
  change("gridItemSelectedIndexPath", [&] { gridItemSelectedIndexPath_ = path; });
}
void QWGridCollectionViewController::updateSelectedObject() {
  if (!selectedObject_) return;
  // An object that has left the collection has no path, which clears the selection. An unchanged
  // path is not set again, so observers aren't notified needlessly.
  auto path = gridPathForIndex(linearCollection_->indexOfObjectIdenticalTo(selectedObject_));
  if (!path || !gridItemSelectedIndexPath_ || !gridItemSelectedIndexPath_->isEqual(path))
    setGridItemSelectedIndexPath(path);
}
IndexPath QWGridCollectionViewController::gridPathForIndex(int64_t index) const {
  if (uint64_t(index) == NSNotFound) return {};
  auto columns = numberOfColumns();
  // With 3 columns, index 7 is in row 2, column 1.
  return make<NSIndexPath>(std::vector<int64_t>{0, index / columns, index % columns});
}
void QWGridCollectionViewController::selectSubController(const Column& column) {
  auto index = subControllers_->indexOfObjectIdenticalTo(column);
  // A column controller that has been replaced is no longer in the list, so its object is looked
  // up instead.
  auto objectIndex =
      index == NSNotFound ? linearCollection_->indexOfObjectIdenticalTo(column->value()) : int64_t(index);
  setGridItemSelectedIndexPath(gridPathForIndex(objectIndex));
}

// ---- size

CGSize QWGridCollectionViewController::size() const { return size_; }
void QWGridCollectionViewController::setSize(CGSize size) {
  if (size != size_) changeSizeKeepingTopRow([&] { change("size", [&] { size_ = size; }); });
}
void QWGridCollectionViewController::setOrientation(int64_t orientation) {
  if (orientation != this->orientation()) changeSizeKeepingTopRow([&] { super::setOrientation(orientation); });
}
// The first object of the top row stays visible, although it may be in another row afterwards.
void QWGridCollectionViewController::changeSizeKeepingTopRow(FunctionRef<void()> change) {
  auto top = indexPathToReachAfterRotation();
  // Uses the old number of columns, so it must run before the change. With 2 columns, top row 3
  // starts with object 6, which is in row 2 once there are 3 columns.
  auto first = (top ? top->row() : 0) * numberOfColumns();
  change();
  if (!objectsAsGrid_) return;
  auto columns = numberOfColumns();
  if (!deferObjectChangesIfBusy()) updateGridArray();
  // A row controller can survive the regrouping with the old number of columns: two objects fill
  // the same single row with 2 columns as with 3.
  forEachController([&](auto& row, int64_t, int64_t) {
    if (auto gridRow = as<QWGridTableViewCellController>(row); gridRow && gridRow->numberOfColumns() != columns)
      gridRow->setNumberOfColumns(columns);
  });
  auto newTopRow = pathAt(first / columns, 0);
  setIndexPathToReachAfterRotation(newTopRow);
  // The row to reach is stored before this return, so a grid that isn't displayed keeps its
  // position, too.
  if (!isViewDisplayed()) return setTableViewHasBeenReloaded(false);
  updateSizes();
  scrollToRowAtIndexPathAnimated(newTopRow, true);
}
// Divides the visible height by the number of rows that `size` specifies. A table that scrolls horizontally is rotated,
// so its height is a width on the screen.
CGFloat QWGridCollectionViewController::tableViewHeightForRowAtIndexPath(TableView table, const IndexPath&) {
  auto insets = tableViewInsets();
  auto margins = orientation() ? insets.left + insets.right : insets.top + insets.bottom;
  auto rows = orientation() ? size_.height : size_.width;
  // A height of 500 with margins of 20 and 5 rows gives 96. Rounding down keeps the rows within
  // the visible height, and a size without rows gives 0 instead of a division by zero.
  return rows > 0 ? std::floor(std::max(0.0, table->bounds().size.height - margins) / rows) : 0;
}

// Converts a range of rows to a range of objects. The last row may be incomplete, so the start of the range is limited
// to the number of objects.
void QWGridCollectionViewController::fetchObjectsInRangeForSection(NSRange rows, int64_t) {
  auto columns = uint64_t(numberOfColumns());
  // With 3 columns, 2 rows from row 2 become 6 objects from object 6. The length is not limited
  // here, so it may reach beyond the last object.
  auto from = std::min(rows.location * columns, uint64_t(linearCollection_->count()));
  linearCollection_->fetchRange({from, rows.length * columns});
}
