#include "framework/Classes/UI/Public/Table/QWTableCollectionViewController.h"

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"

IMPLEMENT(QWTableCollectionViewController)

// ---- beginning and end

void QWTableCollectionViewController::postInit() {
  super::postInit();
  setBindingContextForTableView(format("TableVisibility_<%p>", this));
  setLiveSearchDelay(0.5);
  auto whileShown = [](auto& list, UITableViewRowAnimation animation) {
    return list->isViewDisplayed() ? animation : UITableViewRowAnimationNone;
  };
  auto inserts = [=](auto& list, auto&...) { return whileShown(list, list->rowInsertAnimation()); };
  auto removes = [=](auto& list, auto&...) { return whileShown(list, list->rowRemoveAnimation()); };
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

// ---- coming and going

// Between lock and unlock the list is made ready: what changes meanwhile comes as one reload.
void QWTableCollectionViewController::viewWillAppear(bool animated) {
  auto atEnd = viewWillAppearEndBlock();
  setViewWillAppearEndBlock(nullptr);
  auto objects = objectController();
  if (objects) objects->lock();
  super::viewWillAppear(animated);
  makeSearchBarIfNeeded();
  makeScopeControlIfNeeded();
  addEditButtons(animated);
  updateVisibleViewsRotation();
  restoreTopRow();
  updateNumberOfPages();
  if (objects) objects->unlock();

  for (uint64_t s = 0; s < numberOfSections(); ++s) fetchMoreIfNeededFromIndexPath(at(0, int64_t(s)));
  tableViewFrameChanged(nullptr);
  if (!tableView()->hidden()) updateViewsVisibilityLater();
  {
    QWBindingsContext context(bindingContextForTableView());
    bindTargetAction(tableView(), "hidden", this, "tableViewVisibilityChanged:");
    bindTargetAction(tableViewContainer(), "bounds", this, "tableViewFrameChanged:");
    bindWithBlock(tableView(), "contentSize", [this](auto&) { updateNumberOfPages(); });
  }
  if (!atEnd) return;
  atEnd(this, animated);
  if (!viewWillAppearEndBlock()) setViewWillAppearEndBlock(atEnd);
}
void QWTableCollectionViewController::viewDidDisappear(bool animated) {
  super::viewDidDisappear(animated);
  removeAllBindingsForContext(bindingContextForTableView());
}
void QWTableCollectionViewController::tableViewVisibilityChanged(const Object&) {
  if (tableView() && !tableView()->hidden()) updateViewsVisibilityLater();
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
    fetchMoreIfNeededFromIndexPath(nullptr);  // no row is in sight that would ask
  else if (autoFetchCollections())
    fetchMoreData();
}
void QWTableCollectionViewController::setOrientation(int64_t orientation) {
  super::setOrientation(orientation);
  auto objects = objectController();
  if (!objects) return;
  bool counted = objects->appendSpinnerAsFooterCell();
  objects->setAppendSpinnerAsFooterCell(appendsCountRow());
  if (objects->appendSpinnerAsFooterCell() != counted) reload();
}

// ---- changes. A table that isn't shown, or that waits for its reload, takes none.

void QWTableCollectionViewController::didBeginUpdates() {
  isInTableUpdate_ = isViewDisplayed() && tableViewHasBeenReloaded();
  if (!isInTableUpdate_) return;
  cancelSizeUpdate();  // all sizes are asked for at the end
  tableView()->beginUpdates();
}
void QWTableCollectionViewController::didEndUpdates() {
  if (std::exchange(isInTableUpdate_, false)) return tableView()->endUpdates();
  setTableViewHasBeenReloaded(false);
  if (isViewDisplayed()) reloadAfterWork();
}

template <class Block>
UITableViewRowAnimation QWTableCollectionViewController::callAnimationBlock(const Block& block, const auto&... of) {
  auto asked = block;  // it may be exchanged meanwhile
  return asked ? asked(this, of...) : UITableViewRowAnimationNone;
}
void QWTableCollectionViewController::didInsertObjectsAtIndexPaths(const Array& objects, const Array& paths) {
  if (isInTableUpdate_)
    tableView()->insertRowsAtIndexPathsWithRowAnimation(paths,
                                                        callAnimationBlock(rowInsertAnimationBlock(), objects, paths));
}
void QWTableCollectionViewController::didRemoveObjectsAtIndexPaths(const Array& objects, const Array& paths) {
  auto selected = selectedIndexPath();
  bool isStale = !tableViewHasBeenReloaded();  // its rows may have the places of before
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
static IndexSet one(int64_t section) { return make<NSIndexSet>(NSRange{uint64_t(section), 1}); }
void QWTableCollectionViewController::didInsertSectionAtIndex(int64_t section) {
  if (isInTableUpdate_)
    tableView()->insertSectionsWithRowAnimation(one(section),
                                                callAnimationBlock(sectionInsertAnimationBlock(), section));
}
void QWTableCollectionViewController::didRemoveSectionAtIndex(int64_t section) {
  if (isInTableUpdate_)
    tableView()->deleteSectionsWithRowAnimation(one(section),
                                                callAnimationBlock(sectionRemoveAnimationBlock(), section));
}

// ---- what is selected

IndexPath QWTableCollectionViewController::selectedIndexPath() const {
  auto row = selectedRow_.get();
  return row && holds(row) ? row->indexPath() : nullptr;
}
void QWTableCollectionViewController::setSelectedIndexPath(IndexPath path) {
  auto row = path ? controllerAtIndexPath(path) : nullptr;
  change("selectedIndexPath", [&] {
    selectedRow_ = row;
    selectedObject_ = row ? row->value() : nullptr;
  });
}
// By its row first: many rows have no object.
void QWTableCollectionViewController::updateSelectedRow() {
  if (selectedIndexPath() || !selectedObject_) return;
  Ref<QWCollectionCellController> found;
  eachController([&](auto& row, int64_t, int64_t) {
    if (!found && row->value() == selectedObject_) found = row;
  });
  selectedRow_ = found;
}
void QWTableCollectionViewController::selectRememberedRow(bool animated) {
  updateSelectedRow();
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
