#include "app/Classes/Framework/QVDObjectTableViewController.h"

#include "app/Classes/Framework/EditButton.h"
#include "app/Classes/Framework/QVDNSDictionary+TableViewAttributes.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Runtime/Log.h"
#include "platform/UIKit/Lists/UITableViewCell.h"

IMPLEMENT(QVDObjectTableViewController)

using Table = QVDObjectTableViewController;

// ---- life cycle

void Table::init(const Ref<Objects>& objects, const Ref<Factory>& factory) {
  super::init();
  setQvdObjectController(objects);
  setQvdControllerFactory(factory);
}
void Table::postInit() {
  super::postInit();
  setRowInsertAnimation(UITableViewRowAnimationFade);
  setRowRemoveAnimation(UITableViewRowAnimationFade);
}
void Table::dealloc() {
  removeAllBindingsForContext(pagesBindingsContext());
  if (objects_) objects_->setDelegate(nullptr);
  super::dealloc();
}

Ref<QVDObjectController> Table::qvdObjectController() const { return objects_; }
void Table::setQvdObjectController(Ref<Objects> objects) {
  bool isInWindow = isViewLoaded() && view()->window();
  if (objects_) objects_->setDelegate(nullptr);
  if (factory_) factory_->setObjectController(nullptr);
  if (objects_ && isInWindow) objects_->viewWillDisappear();
  change("qvdObjectController", [&] { objects_ = objects; });
  if (objects && isInWindow) objects->viewWillAppear();
  if (objects) objects->setDelegate(this);
  if (factory_) factory_->setObjectController(objects);
  reload();
}
Ref<QVDObjectViewControllerFactory> Table::qvdControllerFactory() const { return factory_; }
void Table::setQvdControllerFactory(Ref<Factory> factory) {
  if (factory_) factory_->setObjectController(nullptr);
  change("qvdControllerFactory", [&] { factory_ = factory; });
  if (factory) factory->setObjectController(objects_);
}

// ---- the screen

String Table::pagesBindingsContext() const { return format("pagesOfTable_<%p>", this); }
void Table::viewDidLoad() {
  super::viewDidLoad();
  {
    QWBindingsContext context(pagesBindingsContext());
    bindWithBlock(tableView(), "contentSize", [this](auto&) { updateNumberOfPages(); });
  }
  NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(this, "addPartners", "showPartners", nullptr);
  tableView()->registerClassForCellReuseIdentifier(UITableViewCell::theClass(), "partners");
  setAddSection(false);
  setBackgroundView(backgroundView_);
}
void Table::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  if (objects_) objects_->viewWillAppear();
  if (editable()) showEditButton(*this, animated);
  rotateVisibleCellsWithDuration(0);
  for (auto& [section, header] : headers_) header->refreshTree();  // hidden headers miss changes of the language
  scrollToRememberedRow();
  updateNumberOfPages();
  printDebug("viewWillAppear");
}
void Table::viewDidAppear(bool animated) {
  super::viewDidAppear(animated);
  setIndexPathToReachAfterRotation(nullptr);
  notifiesCellControllersForVisibleRows();
  printDebug("viewDidAppear");
}
void Table::viewWillDisappear(bool animated) {
  super::viewWillDisappear(animated);
  if (objects_) objects_->viewWillDisappear();
  setTableViewHasBeenReloaded(false);  // changes aren't reported while the table is hidden
  NSNotificationCenter::defaultCenter()->removeObserverNameObject(this, "showPartners", nullptr);
  rememberRowAtTop();
}

Ref<UIView> Table::backgroundView() const { return backgroundView_; }
void Table::setBackgroundView(Ref<UIView> view) {
  if (backgroundView_) backgroundView_->removeFromSuperview();
  change("backgroundView", [&] { backgroundView_ = view; });
  if (!view || !isViewLoaded()) return;
  rotateUpright(*view);
  this->view()->insertSubviewBelowSubview(view, tableViewContainer());
}

void Table::edit(const Object&) {
  setEditingAnimated(!editing(), true);
  showEditButton(*this, true);
}

// ---- rotation

Ref<UIView> Table::rotatedView() const { return isViewLoaded() ? view() : nullptr; }

void Table::willRotateToInterfaceOrientationDuration(UIInterfaceOrientation, double) {
  stopScrolling();
  if (isViewDisplayed()) rememberRowAtTop();  // a hidden table has remembered it when it disappeared
  printDebug("end of willRotateToInterfaceOrientation");
}
void Table::willAnimateRotationToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) {
  super::willAnimateRotationToInterfaceOrientationDuration(to, duration);
  rotateVisibleCellsWithDuration(duration);
  notifiesCellControllersForVisibleRows();
  printDebug("end of willAnimateRotationToInterfaceOrientation");
  viewDidLayoutSubviews();
}
void Table::didRotateFromInterfaceOrientation(UIInterfaceOrientation) {
  if (isViewDisplayed()) setIndexPathToReachAfterRotation(nullptr);
  notifiesCellControllersForVisibleRows();
  updateNumberOfPages();
  printDebug("end of didRotateFromInterfaceOrientation");
}
// Scrolls the remembered row to the top, or the first row of its section if it no longer exists. The row stays
// remembered until the screen has appeared, because the layout may still change after a rotation.
void Table::scrollToRememberedRow() {
  auto top = indexPathToReachAfterRotation();
  auto rows = top ? tableView()->numberOfRowsInSection(top->section()) : 0;
  if (top && top->row() >= rows) top = rows ? pathAt(0, top->section()) : nullptr;
  setIndexPathToReachAfterRotation(top);
  if (top) tableView()->scrollToRowAtIndexPathAtScrollPositionAnimated(top, UITableViewScrollPositionTop, false);
}

// ---- changes. A hidden table reloads when it appears.

bool Table::objectControllerReloadData(Notifier) {
  reload();
  scheduleListUpdate();
  return true;
}
void Table::objectControllerDidBeginUpdating(Notifier) { ++openUpdates_; }
void Table::objectControllerDidEndUpdating(Notifier) {
  if (openUpdates_) --openUpdates_;
  applyReportedChanges();
}
void Table::objectControllerInsertObjectAtIndexPath(Notifier, const Object&, const IndexPath& path) {
  insertedPaths_->addObject(path);
  applyReportedChanges();
}
void Table::objectControllerRemoveObjectAtIndexPath(Notifier, const Object&, const IndexPath& path) {
  removedPaths_->addObject(path);
  applyReportedChanges();
}

// Returns whether the reported changes lead to the current numbers of rows. They don't if the list has been changed
// again while the changes were being reported.
bool Table::changesMatchRowCounts(const Array& inserted, const Array& removed) {
  auto table = tableView();
  if (table->numberOfSections() != int64_t(numberOfSections())) return false;
  std::map<int64_t, int64_t> more;
  for (auto& path : inserted) ++more[as<NSIndexPath>(path)->section()];
  for (auto& path : removed) --more[as<NSIndexPath>(path)->section()];
  for (int64_t s = 0; s < int64_t(numberOfSections()); ++s)
    if (table->numberOfRowsInSection(s) + more[s] != int64_t(numberOfObjectsForSection(s))) return false;
  return true;
}
void Table::applyReportedChanges() {
  if (openUpdates_) return;
  Array inserted = std::exchange(insertedPaths_, make<NSMutableArray>()),
        removed = std::exchange(removedPaths_, make<NSMutableArray>());
  if (!isViewDisplayed()) return setTableViewHasBeenReloaded(false);
  if (deferWhileBusy()) return;
  if (!tableViewHasBeenReloaded() || !changesMatchRowCounts(inserted, removed)) {
    reload();
  } else {
    runDeferringChanges([&] {
      tableView()->beginUpdates();
      tableView()->deleteRowsAtIndexPathsWithRowAnimation(removed, rowRemoveAnimation());
      tableView()->insertRowsAtIndexPathsWithRowAnimation(inserted, rowInsertAnimation());
      tableView()->endUpdates();
    });
    updateRowIndexPaths();
  }
  scheduleVisibilityUpdate();
  scheduleListUpdate();
}
void Table::updateRowIndexPaths() {
  for (auto& each : tableView()->visibleCells()) {
    auto cell = as<UITableViewCell>(each);
    if (auto row = cellControllerOf(*cell)) row->setIndexPath(tableView()->indexPathForCell(cell));
  }
}
// Waits 0.4 seconds, so that several changes in a row cause a single update.
void Table::scheduleListUpdate() {
  cancelPreviousPerformRequestsWithTargetSelectorObject(self(), "updateAfterListChange", nullptr);
  performSelectorWithObjectAfterDelay(self(), "updateAfterListChange", nullptr, 0.4);
}
void Table::updateAfterListChange() {
  updateNumberOfPages();
  notifiesCellControllersForVisibleRows();
}

// ---- partners

void Table::addPartners() {
  Weak<Table> weak = this;
  auto onSuccess = [weak](const Object& answer) {
    auto table = weak.get();
    auto fields = as<NSDictionary>(answer);
    auto partners = fields ? as<NSArray>(fields->objectForKey("data")) : nullptr;
    if (!table || !partners) return;
    NSLog("111223");
    table->setPartnersDataSource(as<NSMutableArray>(partners->mutableCopy()));
    table->setAddSection(true);
    NSLog("%i", int32_t(partners->count()));
    table->reload();
  };
  getPartners(onSuccess, [weak] {
    if (auto table = weak.get()) table->partnersDidFail();
  });
}
