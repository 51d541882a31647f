#include "framework/Classes/UI/Public/Table/QWTableViewController.h"

#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "framework/Classes/Foundation/Private/QWResourceManager+UIUpdate.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Runtime/QWProperty.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Graphics/UIColor.h"
#include "platform/UIKit/Lists/UITableViewCell.h"

IMPLEMENT(QWTableViewController)

static constexpr auto flexible = UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight;

// ---- initialisation

void QWTableViewController::init(UITableViewStyle style) {
  super::init();
  setStyle(style);
}
void QWTableViewController::postInit() {
  super::postInit();
  setResizeOnKeyboardNotification(true);
}
void QWTableViewController::dealloc() {
  setObservingKeyboardAndSheets(false);
  cancelSizeUpdate();
  if (auto table = tableView()) {
    table->setDelegate(nullptr);
    table->setDataSource(nullptr);
  }
  super::dealloc();
}

void QWTableViewController::viewDidLoad() {
  super::viewDidLoad();
  applyTableStyleFromStylesheet();
  auto loadedTable = as<QWTableView>(view());  // an interface file may define the table as the screen's view
  if (loadedTable) {
    auto root = make<UIView>(loadedTable->bounds());
    root->setAutoresizingMask(flexible);
    setView(root);
  }
  viewName.set(*view(), "view");
  if (!tableViewContainer()) {
    auto container = make<UIView>(view()->bounds());
    container->setAutoresizingMask(flexible);
    container->setBackgroundColor(UIColor::clearColor());
    viewName.set(*container, "tableViewContainer");
    view()->addSubview(container);
    setTableViewContainer(container);
  }
  auto frame = tableViewContainer()->bounds();
  auto table = loadedTable ? loadedTable : newTableView(frame);
  table->setFrame(frame);
  table->setAutoresizingMask(flexible);
  viewName.set(*table, "tableView");
  tableViewContainer()->addSubview(table);
  setTableView(table);
  setTableViewHasBeenReloaded(false);
  table->setDelegate(this);
  table->setDataSource(this);
  table->setBackgroundView(nullptr);
  table->setEditing(editing());
  adjustTableView();
}
Ref<QWTableView> QWTableViewController::newTableView(CGRect frame) {
  auto table = as<QWTableView>(tableViewClass().allocate());
  table->init(frame, style());
  return table;
}
void QWTableViewController::applyTableStyleFromStylesheet() {
  auto screenStyle = controllerStyle(this);
  if (auto value = screenStyle ? screenStyle->objectForKey("style") : Object())
    make<QWProperty>(self(), "style")->setValue(value);
}

void QWTableViewController::viewDidUnload() {
  if (auto table = tableView()) {
    table->removeFromSuperview();
    table->setDelegate(nullptr);
    table->setDataSource(nullptr);
  }
  setTableView(nullptr);
  if (auto container = tableViewContainer()) container->removeFromSuperview();
  setTableViewContainer(nullptr);
  super::viewDidUnload();
}

// ---- appearance

void QWTableViewController::viewWillAppear(bool animated) {
  setObservingKeyboardAndSheets(true);
  super::viewWillAppear(animated);
  if (tableViewHasBeenReloaded()) {
    invalidateSizes();
    runDeferringChanges([&] { tableView()->reloadData(); });
  } else {
    setTableViewHasBeenReloaded(true);
    reload();
  }
  if (stickySelectionEnabled())
    selectRememberedRow(animated);
  else if (auto path = tableView()->indexPathForSelectedRow(); isValidIndexPath(path))
    tableView()->deselectRowAtIndexPathAnimated(path, animated);
}
void QWTableViewController::viewDidAppear(bool animated) {
  super::viewDidAppear(animated);
  tableView()->flashScrollIndicators();
}
void QWTableViewController::viewWillDisappear(bool animated) {
  super::viewWillDisappear(animated);
  auto path = tableView()->indexPathForSelectedRow();
  if (stickySelectionEnabled())
    setSelectedIndexPath(path);
  else if (path)
    tableView()->deselectRowAtIndexPathAnimated(path, animated);
  cancelSizeUpdate();
}

void QWTableViewController::viewDidDisappear(bool animated) {
  super::viewDidDisappear(animated);
  setObservingKeyboardAndSheets(false);
}

// Called after a change of the language or of a style sheet. The table reloads when the list appears again.
static void markStale(UIViewController& controller) {
  static_cast<QWTableViewController&>(controller).setTableViewHasBeenReloaded(false);
  resourceManagerReloadUI.callSuper<QWTableViewController>(controller);
}

void QWTableViewController::scrollViewDidEndDraggingWillDecelerate(ScrollView table, bool decelerates) {
  if (!decelerates && !table->isDecelerating()) notifiesCellControllersForVisibleRows();
}

// Notifies the row after the next layout, because that layout may add the cell again, for example after a reload.
void QWTableViewController::tableViewDidEndDisplayingCellForRowAtIndexPath(TableView, const Ref<UITableViewCell>& cell,
                                                                           const IndexPath&) {
  auto row = cellControllerOf(*cell);
  if (!row) return;
  rowsOfRemovedCells_.push_back(row);
  if (!tableView()->isLayouting()) tableView()->setNeedsLayout();
}
void QWTableViewController::releaseRemovedCells() {
  for (auto& row : std::exchange(rowsOfRemovedCells_, {})) {
    auto cell = row->view();
    if (!cell || cell->superview()) continue;
    row->viewDidDisappear();
    row->setView(nullptr);
  }
}

// ---- selection

void QWTableViewController::clearSelection(bool animated) {
  if (auto path = selectedIndexPath()) tableView()->deselectRowAtIndexPathAnimated(path, animated);
  setSelectedIndexPath(nullptr);
}
void QWTableViewController::selectRememberedRow(bool animated) {
  auto path = selectedIndexPath();
  if (isValidIndexPath(path))
    tableView()->selectRowAtIndexPathAnimatedScrollPosition(path, animated, UITableViewScrollPositionNone);
}

// ---- reloading, and rows

void QWTableViewController::setObjectController(Ref<QWObjectController> controller) {
  super::setObjectController(controller);
  if (!isViewDisplayed()) setTableViewHasBeenReloaded(false);
}
void QWTableViewController::reload() {
  super::reload();
  if (stickySelectionEnabled() && tableView()) selectRememberedRow(false);
}
void QWTableViewController::didReload() {
  setTableViewHasBeenReloaded(isViewDisplayed());
  if (!isViewDisplayed()) return;
  cancelSizeUpdate();
  setIsReloading(true);
  tableView()->reloadData();
  setIsReloading(false);
}

Array QWTableViewController::visibleIndexPaths() const {
  return tableViewHasBeenReloaded() && tableView() ? tableView()->indexPathsForVisibleRows() : nullptr;
}
IndexPath QWTableViewController::indexPathForView(const Ref<UIView>& view) {
  auto cell = as<UITableViewCell>(view);
  if (!cell) {
    assertionFailure("invalid view type");
    return {};
  }
  if (!cell->superview()) return {};
  auto path = super::indexPathForView(cell);
  return path ? path : tableView()->indexPathForCell(cell);
}
Ref<UIView> QWTableViewController::createViewAtIndexPath(const IndexPath& path) {
  struct MakingCell {
    explicit MakingCell(bool& flag) : flag(flag), previousValue(std::exchange(flag, true)) {}
    ~MakingCell() { flag = previousValue; }
    bool& flag;
    bool previousValue;
  } scope(isMakingCell_);
  return super::createViewAtIndexPath(path);
}

// ---- row sizes

void QWTableViewController::invalidateSizes() {
  forEachController([](auto& row, int64_t, int64_t) { row->setInvalidatedSize(true); });
}
void QWTableViewController::updateSizeForControllerAtIndexPath(const IndexPath&) {
  auto table = tableView();
  if (!table) return;
  if (state() == QWViewControllerStateDidAppear && !table->isLayouting() && !isMakingCell_) {
    cancelSizeUpdate();
    sizeIsAlreadyInvalidated_ = true;
    return performSelectorWithObjectAfterDelay(self(), "onSizeChangeEnd", nullptr, 0.1);
  }
  table->setSizeChangedWhileReloading(true);
  if (!table->isLayouting()) table->setNeedsLayout();
}
void QWTableViewController::onSizeChangeEnd() {
  if (std::exchange(sizeIsAlreadyInvalidated_, false)) updateSizes();
}
void QWTableViewController::cancelSizeUpdate() {
  if (std::exchange(sizeIsAlreadyInvalidated_, false))
    cancelPreviousPerformRequestsWithTargetSelectorObject(self(), "onSizeChangeEnd", nullptr);
}
void QWTableViewController::updateSizes() {
  if (!tableViewHasBeenReloaded() || !tableView()) return;  // the next reload measures all rows anyway
  if (deferWhileBusy()) return;
  runDeferringChanges([&] {
    tableView()->beginUpdates();
    tableView()->endUpdates();
  });
  scheduleVisibilityUpdate();
}
void QWTableViewController::runLayout(FunctionRef<void()> layout) {
  runDeferringChanges(layout);
  releaseRemovedCells();
  auto table = tableView();
  if (table && !table->isDragging() && !table->isDecelerating()) scheduleVisibilityUpdate();  // or when scrolling ends
}

void QWTableViewController::setEditingAnimated(bool editing, bool animated) {
  invalidateSizes();  // rows may have another height in editing mode
  super::setEditingAnimated(editing, animated);
  if (tableView()) tableView()->setEditingAnimated(editing, animated);
  if (isViewDisplayed()) updateSizes();
}

// ---- styles

// Replaces a table's background view if the style needs a view that draws it. A separator colour alone needs none,
// because the table draws its separators itself.
bool QWTableViewController::objectShouldReplaceViewWithDescriptorWithStyle(const Object& owner,
                                                                           const QWClassPropertyDescriptor& property,
                                                                           Style style) {
  return is<UITableView>(owner) && property.name()->isEqualToString("backgroundView") &&
         needSubViewForView(style, as<UIView>(owner));
}

[[maybe_unused]] static const bool described =
    describe<QWTableViewController>(
        {{"style", LABELS(UITableViewStyle, UITableViewStylePlain, UITableViewStyleGrouped)}}) &&
    QWTableViewController::theClass().extend({operation<markStale>("resourceManagerReloadUI")});
