// The part of QWCollectionViewController that handles the visibility, rotation and sizes of items, user actions, and
// fetching more objects.
#include <algorithm>

#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionViewController.h"
#include "platform/Runtime/KeepAlive.h"

// ---- visibility

void QWCollectionViewController::updateViewsVisibility(bool appear) { updateItemViewControllersVisibility(appear); }

// Stores the controllers that were notified, not their index paths, because another item may have the same path at the
// next call.
void QWCollectionViewController::updateItemViewControllersVisibility(bool appear) {
  // Only appearing needs a displayed view. Disappearing is handled in any case, so that items
  // which were notified before also learn that they are gone.
  if (appear && !isViewDisplayed()) return;
  KeepAlive alive(this);
  std::vector<Ref<QWCollectionCellController>> visible;
  if (auto paths = visibleIndexPaths())
    for (auto& path : paths)
      if (auto controller = existingController(as<NSIndexPath>(path)); controller && controller->view())
        visible.push_back(controller);
  auto contains = [](auto& list, auto& controller) {
    return std::find(list.begin(), list.end(), controller) != list.end();
  };

  // The stored list is replaced before any callback runs, so a nested call compares with the new
  // state. If A and B had appeared and B and C are visible now, A disappears, and both B and C get
  // viewDidAppear. B gets it again, so controllers must accept repeated calls.
  auto previous = std::exchange(appearedControllers_, appear ? visible : decltype(visible)());
  for (auto& controller : previous)
    if (!appear || !contains(visible, controller)) controller->viewDidDisappear();
  for (auto& controller : visible)
    if (!appear)
      controller->viewDidDisappear();
    else if (auto view = controller->view();
             view && contains(appearedControllers_, controller))  // a callback may have changed the list meanwhile
      controller->viewDidAppear(view);
}

void QWCollectionViewController::itemDidAppear(const Ref<QWCollectionCellController>& controller) {
  auto view = controller && isViewDisplayed() ? controller->view() : nullptr;
  // A view outside a window isn't on screen, even if its controller already has it.
  if (!view || !view->window()) return;
  // Each controller is stored once, however often its item is reported.
  if (std::find(appearedControllers_.begin(), appearedControllers_.end(), controller) == appearedControllers_.end())
    appearedControllers_.push_back(controller);
  controller->viewDidAppear(view);
}

void QWCollectionViewController::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  updateViewsVisibility(true);
}
void QWCollectionViewController::viewWillDisappear(bool animated) {
  // The items are notified first, in the reverse of the order in viewWillAppear.
  updateViewsVisibility(false);
  super::viewWillDisappear(animated);
}
void QWCollectionViewController::viewDidDisappear(bool animated) {
  super::viewDidDisappear(animated);
  // Closes the keyboard if a text field in the list is still being edited.
  view()->endEditing(true);
}

// ---- rotation

void QWCollectionViewController::updateVisibleViewsRotation() {
  auto paths = visibleIndexPaths();
  if (!paths) return;
  for (auto& path : paths)
    if (auto controller = controllerAtIndexPath(as<NSIndexPath>(path)))
      controller->rotateViewAnimated(controller->view(), true);
}
void QWCollectionViewController::willRotateToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) {
  // Stays set until didRotateFromInterfaceOrientation, so that subclasses can tell that a rotation
  // is running.
  setRotating(true);
  super::willRotateToInterfaceOrientationDuration(to, duration);
}
void QWCollectionViewController::willAnimateRotationToInterfaceOrientationDuration(UIInterfaceOrientation to,
                                                                                   double duration) {
  // Sizes kept by a subclass have to be dropped before updateSizes makes the view ask for them, or
  // it would get those for the old width.
  invalidateSizes();
  updateSizes();
  super::willAnimateRotationToInterfaceOrientationDuration(to, duration);
  updateVisibleViewsRotation();
  updateViewsVisibility(true);
}
void QWCollectionViewController::didRotateFromInterfaceOrientation(UIInterfaceOrientation from) {
  updateViewsVisibility(true);
  super::didRotateFromInterfaceOrientation(from);
  setRotating(false);
}
void QWCollectionViewController::updateSizes() {
  // An update without any changes is enough to make a table view request its row heights again.
  // Changes reported during this layout are deferred.
  runDeferringChanges([&] {
    didBeginUpdates();
    didEndUpdates();
  });
}

// ---- flags and sizes

uint64_t QWCollectionViewController::flagsForViewAtIndexPath(const IndexPath& path) {
  auto controller = controllerAtIndexPath(path);
  return controller ? controller->flags() : 0;
}
bool QWCollectionViewController::isViewEditableAtIndexPath(const IndexPath& path) {
  // One of the three flags is enough. A path without a controller has no flags and therefore isn't
  // editable.
  return flagsForViewAtIndexPath(path) & (QWItemViewFlagEditable | QWItemViewFlagRemovable | QWItemViewFlagMovable);
}
bool QWCollectionViewController::isViewMovableAtIndexPath(const IndexPath& path) {
  return flagsForViewAtIndexPath(path) & QWItemViewFlagMovable;
}
CGSize QWCollectionViewController::sizeForViewAtIndexPath(const IndexPath& path) {
  auto controller = controllerAtIndexPath(path);
  return controller ? controller->measuredSize() : CGSize();
}
// Before the first reload, this test may create the controller.
bool QWCollectionViewController::isValidIndexPath(const IndexPath& path) { return path && controllerAtIndexPath(path); }

// ---- user actions

bool QWCollectionViewController::willSelectViewAtIndexPath(const IndexPath& path) {
  auto controller = controllerAtIndexPath(path);
  if (!controller || !(controller->flags() & QWItemViewFlagSelectable)) return false;
  controller->willSelect();
  return true;
}
void QWCollectionViewController::didSelectViewAtIndexPath(const IndexPath& path) {
  KeepAlive alive(this);
  // The local reference keeps the controller usable for the delegate call, even if didSelect
  // removes the item from the list.
  auto controller = controllerAtIndexPath(path);
  if (!controller) return;
  controller->didSelect();
  if (auto listener = delegate())
    listener->collectionViewControllerDidSelectViewAtIndexPathWithObject(this, path, controller->value());
}
void QWCollectionViewController::didSelectAccessoryViewAtIndexPath(const IndexPath& path) {
  KeepAlive alive(this);
  auto controller = controllerAtIndexPath(path);
  if (!controller) return;
  controller->didSelectAccessoryView();
  if (auto listener = delegate())
    listener->collectionViewControllerDidSelectAccessoryViewAtIndexPathWithObject(this, path, controller->value());
}
void QWCollectionViewController::didRemoveViewAtIndexPath(const IndexPath& path) {
  auto controller = controllerAtIndexPath(path);
  // A remove callback replaces the default removal, so the object controller isn't told here and
  // the callback has to remove the object itself.
  auto callback = controller ? controller->removeCallback() : nullptr;
  if (callback)
    callback->execute(controller);
  else if (auto objects = objectController())
    objects->removeObjectAtIndexPath(path);
}

// The last row may show the number of objects or a spinner instead of an object. Items can only be dropped above it.
IndexPath QWCollectionViewController::targetIndexPathForMoveFromIndexPathToProposedIndexPath(
    const IndexPath& from, const IndexPath& proposed) {
  auto objects = objectController();
  // Section -1 doesn't exist, so this path refers to no item.
  if (!objects) return pathAt(0, -1);
  auto target = objects->targetIndexPathForMoveFromRowAtIndexPathToProposedIndexPath(from, proposed);
  if (!target || !objects->appendSpinnerAsFooterCell()) return target;
  bool staysInSection = target->section() == from->section();
  // A move within a section frees one row, which lowers the limit by 1. With 5 rows including the
  // footer, the last allowed row is 5 - 1 - 1 = 3 within the section, but 4 for an item from
  // another section, which pushes the footer down to row 5. The lower bound of 0 below covers a
  // section that has no rows.
  auto last = int64_t(numberOfObjectsForSection(target->section())) - 1 - staysInSection;
  return target->row() > last ? pathAt(std::max<int64_t>(0, last), target->section()) : target;
}
void QWCollectionViewController::didMoveViewAtIndexPathToIndexPath(const IndexPath& from, const IndexPath& to) {
  // The view already shows the new order, so the cell controllers are brought in line before the
  // objects move.
  moveItemViewController(from, to);
  scheduleVisibilityUpdate();
  if (auto objects = objectController()) objects->moveObjectFromIndexPathToIndexPath(from, to);
}

// ---- fetching more objects

void QWCollectionViewController::fetchMoreData() {
  auto paths = visibleIndexPaths();
  if (!paths || !paths->count()) return;
  std::map<int64_t, int64_t> last;  // the last visible row of each section
  for (auto& each : paths) {
    auto path = as<NSIndexPath>(each);
    auto& row = last[path->section()];
    row = std::max(row, path->row());
  }
  // Sections between the first and last visible ones are checked too, even without visible rows.
  // If rows of sections 1 and 3 are visible, last[2] adds an entry with row 0, so an empty section
  // 2 can fetch its first objects. The bounds are read beforehand, because the loop adds entries.
  for (auto s = last.begin()->first, end = last.rbegin()->first; s <= end; ++s)
    fetchMoreIfNeededFromIndexPath(pathAt(last[s], s));
}
void QWCollectionViewController::fetchMoreIfNeededFromIndexPath(const IndexPath& path) {
  auto row = path ? path->row() : 0, section = path ? path->section() : 0;
  bool hasSpinner = objectController_ && objectController_->appendSpinnerAsFooterCell();
  // The spinner row is counted as an object but isn't one. With 21 rows including the spinner, 20
  // objects are loaded. For a minimum of 10, row 10 fetches nothing, because 20 is not less than
  // 20, while row 11 requests 10 objects from index 20.
  auto loaded = int64_t(numberOfObjectsForSection(section)) - hasSpinner;
  auto more = minimumNumberOfSupplementaryObjectsInSections();
  if (loaded < row + more) fetchObjectsInRangeForSection({uint64_t(loaded), uint64_t(more)}, section);
}
void QWCollectionViewController::fetchObjectsInRangeForSection(NSRange range, int64_t section) {
  if (auto objects = objectController()) objects->fetchRangeForSection(range, section);
}
