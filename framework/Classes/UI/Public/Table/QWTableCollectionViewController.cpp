#include "framework/Classes/UI/Public/Table/QWTableCollectionViewController.h"

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"

IMPLEMENT(QWTableCollectionViewController)

// ---- initialisation

void QWTableCollectionViewController::postInit() {
  super::postInit();
  setBindingContextForTableView(format("TableVisibility_<%p>", this));
  setLiveSearchDelay(0.5);
  auto whileDisplayed = [](auto& list, UITableViewRowAnimation animation) {
    return list->isViewDisplayed() ? animation : UITableViewRowAnimationNone;
  };
  auto inserts = [=](auto& list, auto&...) { return whileDisplayed(list, list->rowInsertAnimation()); };
  auto removes = [=](auto& list, auto&...) { return whileDisplayed(list, list->rowRemoveAnimation()); };
  setRowInsertAnimationBlock(inserts);
  setRowRemoveAnimationBlock(removes);
  setSectionInsertAnimationBlock([=](auto& list, int64_t) { return inserts(list); });
  setSectionRemoveAnimationBlock([=](auto& list, int64_t) { return removes(list); });
}
void QWTableCollectionViewController::dealloc() {
  removeAllBindingsForContext(bindingContextForTableView());
  cancelPendingSearch();
  super::dealloc();
}

// ---- appearance

// The object controller is locked while the list is set up. If its objects change during that time, it requests a
// single reload afterwards.
void QWTableCollectionViewController::viewWillAppear(bool animated) {
  auto endBlock = viewWillAppearEndBlock();
  setViewWillAppearEndBlock(nullptr);
  auto objects = objectController();
  if (objects) objects->lock();
  super::viewWillAppear(animated);
  makeSearchBarIfNeeded();
  makeScopeControlIfNeeded();
  addEditButtons(animated);
  updateVisibleViewsRotation();
  scrollToRememberedRow();
  updateNumberOfPages();
  if (objects) objects->unlock();

  for (uint64_t s = 0; s < numberOfSections(); ++s) fetchMoreIfNeededFromIndexPath(pathAt(0, int64_t(s)));
  tableViewFrameChanged(nullptr);
  if (!tableView()->hidden()) scheduleVisibilityUpdate();
  {
    QWBindingsContext context(bindingContextForTableView());
    bindTargetAction(tableView(), "hidden", this, "tableViewVisibilityChanged:");
    bindTargetAction(tableViewContainer(), "bounds", this, "tableViewFrameChanged:");
    bindWithBlock(tableView(), "contentSize", [this](auto&) { updateNumberOfPages(); });
  }
  if (!endBlock) return;
  endBlock(this, animated);
  if (!viewWillAppearEndBlock()) setViewWillAppearEndBlock(endBlock);
}
void QWTableCollectionViewController::viewDidDisappear(bool animated) {
  super::viewDidDisappear(animated);
  removeAllBindingsForContext(bindingContextForTableView());
}
void QWTableCollectionViewController::tableViewVisibilityChanged(const Object&) {
  if (tableView() && !tableView()->hidden()) scheduleVisibilityUpdate();
}

// ---- reloading

void QWTableCollectionViewController::setObjectController(Ref<QWObjectController> controller) {
  if (controller) controller->setAppendSpinnerAsFooterCell(appendsCountRow());
  super::setObjectController(controller);
}
void QWTableCollectionViewController::reload() {
  if (!isViewDisplayed()) return setTableViewHasBeenReloaded(false);
  super::reload();
  auto objects = as<QWCollectionController>(Object(objectController()));
  bool isEmpty = objects && objects->collection() && !objects->collection()->count();
  if (isEmpty)
    fetchMoreIfNeededFromIndexPath(nullptr);  // loads the first objects even without `autoFetchCollections`
  else if (autoFetchCollections())
    fetchMoreData();
}
void QWTableCollectionViewController::setOrientation(int64_t orientation) {
  super::setOrientation(orientation);
  auto objects = objectController();
  if (!objects) return;
  bool hadCountRow = objects->appendSpinnerAsFooterCell();
  objects->setAppendSpinnerAsFooterCell(appendsCountRow());
  if (objects->appendSpinnerAsFooterCell() != hadCountRow) reload();
}

// ---- changes. A table that isn't displayed or that is about to be reloaded ignores them, because the reload includes
// them.

void QWTableCollectionViewController::didBeginUpdates() {
  isInTableUpdate_ = isViewDisplayed() && tableViewHasBeenReloaded();
  if (!isInTableUpdate_) return;
  cancelSizeUpdate();  // the table measures all rows at the end anyway
  tableView()->beginUpdates();
}
void QWTableCollectionViewController::didEndUpdates() {
  if (std::exchange(isInTableUpdate_, false)) return tableView()->endUpdates();
  setTableViewHasBeenReloaded(false);
  if (isViewDisplayed()) reloadWhenIdle();
}

template <class Block>
UITableViewRowAnimation QWTableCollectionViewController::callAnimationBlock(const Block& block,
                                                                            const auto&... arguments) {
  auto copy = block;  // a copy, because the block may replace itself while it runs
  return copy ? copy(this, arguments...) : UITableViewRowAnimationNone;
}
void QWTableCollectionViewController::didInsertObjectsAtIndexPaths(const Array& objects, const Array& paths) {
  if (isInTableUpdate_)
    tableView()->insertRowsAtIndexPathsWithRowAnimation(paths,
                                                        callAnimationBlock(rowInsertAnimationBlock(), objects, paths));
}
void QWTableCollectionViewController::didRemoveObjectsAtIndexPaths(const Array& objects, const Array& paths) {
  auto selected = selectedIndexPath();
  bool isStale = !tableViewHasBeenReloaded();  // index paths may then be outdated, so objects are compared
  bool isRemoved = isStale && selectedObject_ ? objects->indexOfObjectIdenticalTo(selectedObject_) != NSNotFound
                                              : selected && paths->containsObject(selected);
  if (isRemoved) setSelectedIndexPath(nullptr);
  if (isInTableUpdate_)
    tableView()->deleteRowsAtIndexPathsWithRowAnimation(paths,
                                                        callAnimationBlock(rowRemoveAnimationBlock(), objects, paths));
}
void QWTableCollectionViewController::didMoveObjectFromIndexPathToIndexPath(const IndexPath& from,
                                                                            const IndexPath& to) {
  if (isInTableUpdate_) tableView()->moveRowAtIndexPathToIndexPath(from, to);
}
static IndexSet singleIndex(int64_t section) { return make<NSIndexSet>(NSRange{uint64_t(section), 1}); }
void QWTableCollectionViewController::didInsertSectionAtIndex(int64_t section) {
  if (isInTableUpdate_)
    tableView()->insertSectionsWithRowAnimation(singleIndex(section),
                                                callAnimationBlock(sectionInsertAnimationBlock(), section));
}
void QWTableCollectionViewController::didRemoveSectionAtIndex(int64_t section) {
  if (isInTableUpdate_)
    tableView()->deleteSectionsWithRowAnimation(singleIndex(section),
                                                callAnimationBlock(sectionRemoveAnimationBlock(), section));
}

// ---- selection

IndexPath QWTableCollectionViewController::selectedIndexPath() const {
  auto row = selectedRow_.get();
  return row && containsController(row) ? row->indexPath() : nullptr;
}
void QWTableCollectionViewController::setSelectedIndexPath(IndexPath path) {
  auto row = path ? controllerAtIndexPath(path) : nullptr;
  change("selectedIndexPath", [&] {
    selectedRow_ = row;
    selectedObject_ = row ? row->value() : nullptr;
  });
}
// After a reload, finds the new row of the selected object. A selected row that still exists stays selected, because
// many rows have no object by which they could be found.
void QWTableCollectionViewController::updateRowOfSelectedObject() {
  if (selectedIndexPath() || !selectedObject_) return;
  Ref<QWCollectionCellController> found;
  forEachController([&](auto& row, int64_t, int64_t) {
    if (!found && row->value() == selectedObject_) found = row;
  });
  selectedRow_ = found;
}
void QWTableCollectionViewController::selectRememberedRow(bool animated) {
  updateRowOfSelectedObject();
  super::selectRememberedRow(animated);
}

#define ROW_ANIMATIONS                                                                           \
  LABELS(UITableViewRowAnimation, UITableViewRowAnimationFade, UITableViewRowAnimationRight,     \
         UITableViewRowAnimationLeft, UITableViewRowAnimationTop, UITableViewRowAnimationBottom, \
         UITableViewRowAnimationNone, UITableViewRowAnimationMiddle, UITableViewRowAnimationAutomatic)
[[maybe_unused]] static const bool described = describe<QWTableCollectionViewController>(
    {{"rowInsertAnimation", ROW_ANIMATIONS},
     {"rowRemoveAnimation", ROW_ANIMATIONS},
     {"editableType",
      BIT_LABELS(QWTableCollectionViewControllerEditingType, QWTableCollectionViewControllerEditingTypeNone,
                 QWTableCollectionViewControllerEditingTypeLeft, QWTableCollectionViewControllerEditingTypeRight,
                 QWTableCollectionViewControllerEditingTypeAnimateTransition)}});
