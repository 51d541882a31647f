/*
 * Keeps a list's cell controllers and its view in step with an object controller. Each reported
 * change runs in a batch, which updates the cell controllers and calls the subclass's did...
 * functions, while a batch without item changes becomes a full reload. Work that could trigger
 * further changes runs inside runDeferringChanges, and whatever is reported meanwhile only sets
 * hasDeferredChanges_, which leads to a reload once the list is idle. Visibility updates and
 * automatic fetching follow later on the main queue.
 */
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionViewController.h"

#include <algorithm>

#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Runtime/KeepAlive.h"

IMPLEMENT(QWCollectionViewController)

// ---- creation and destruction

void QWCollectionViewController::init(const Ref<QWCollection>& collection,
                                      const Ref<QWCollectionCellControllerFactory>& factory) {
  super::init();
  setupWithCollectionFactory(collection, factory);
}
void QWCollectionViewController::setupWithCollectionFactory(const Ref<QWCollection>& collection,
                                                            const Ref<QWCollectionCellControllerFactory>& factory) {
  // The factory comes first, because setting the object controller can reload at once, and the
  // reload needs the factory for its cell controllers.
  setControllerFactory(factory);
  setObjectController(make<QWCollectionController>(collection));
}
void QWCollectionViewController::postInit() {
  super::postInit();
  setMinimumNumberOfSupplementaryObjectsInSections(10);
  setAutoFetchCollections(true);
}
void QWCollectionViewController::dealloc() {
  // The object controller may live longer than this list and must not report changes to it any
  // more.
  if (objectController_) objectController_->setDelegate(nullptr);
  super::dealloc();
}

Ref<QWObjectController> QWCollectionViewController::objectController() const { return objectController_; }
void QWCollectionViewController::setObjectController(Ref<QWObjectController> controller) {
  // The old controller is detached before the new one is attached, so setting the same controller
  // again still leaves this list as its delegate.
  if (auto previous = objectController_) previous->setDelegate(nullptr);
  if (controllerFactory_) controllerFactory_->setObjectController(controller);
  change("objectController", [&] { objectController_ = controller; });
  if (controller) controller->setDelegate(this);
  if (!isViewDisplayed()) return discardItemViewControllers();  // the next reload creates them again
  reload();
  // Starting at row 0 tests whether a section has too few objects at all. With a minimum of 10 and
  // no spinner row, a section with 4 objects requests 10 more from index 4. This happens
  // regardless of autoFetchCollections.
  for (uint64_t s = 0; s < numberOfSections(); ++s) fetchMoreIfNeededFromIndexPath(pathAt(0, int64_t(s)));
}

Ref<QWCollectionCellControllerFactory> QWCollectionViewController::controllerFactory() const {
  return controllerFactory_;
}
// Together with setObjectController, this keeps the factory linked to the current object
// controller, whichever of the two is set first.
void QWCollectionViewController::setControllerFactory(Ref<QWCollectionCellControllerFactory> factory) {
  if (controllerFactory_) controllerFactory_->setObjectController(nullptr);
  change("controllerFactory", [&] { controllerFactory_ = factory; });
  if (factory) factory->setObjectController(objectController_);
}

// ---- for subclasses to implement

Ref<UIView> QWCollectionViewController::contentView() const {
  assertionFailure("Implemnts in subclass and return the content view (table/map/...)");
  return {};
}
Array QWCollectionViewController::visibleIndexPaths() const {
  assertionFailure("Implement in inheriting class");
  return {};
}
Ref<UIView> QWCollectionViewController::dequeueReusableViewWithIdentifierForIndexPath(const String&, const IndexPath&) {
  assertionFailure("Implement in inheriting class");
  return {};
}
void QWCollectionViewController::updateSizeForControllerAtIndexPath(const IndexPath&) {
  assertionFailure("Implements this in tables by performing intelligently beginUpdate/endUpdate!");
}

// ---- objects

uint64_t QWCollectionViewController::numberOfSections() const {
  return objectController_ ? objectController_->numberOfSections() : 0;
}
uint64_t QWCollectionViewController::numberOfObjectsForSection(int64_t section) const {
  return objectController_ ? objectController_->numberOfObjectsForSection(section) : 0;
}
Object QWCollectionViewController::objectAtIndexPath(const IndexPath& path) const {
  return objectController_ ? objectController_->objectAtIndexPath(path) : nullptr;
}
Array QWCollectionViewController::objectsForSection(int64_t section) const {
  auto objects = make<NSMutableArray>();
  for (uint64_t r = 0, n = numberOfObjectsForSection(section); r < n; ++r) {
    auto object = objectAtIndexPath(pathAt(int64_t(r), section));
    // An array can't hold null, so NSNull takes the place of a missing object. This keeps each
    // index in the array equal to its row.
    objects->addObject(object ? object : NSNull::null());
  }
  return objects;
}
int64_t QWCollectionViewController::indexOfObjectInSection(const Object& object, int64_t section) const {
  return int64_t(objectsForSection(section)->indexOfObject(object));
}
// Sections are searched in order, so the first match counts if an object occurs more than once.
// Each searched section is copied into an array, which makes this slow for long lists.
IndexPath QWCollectionViewController::indexPathForObject(const Object& object) const {
  for (uint64_t s = 0; s < numberOfSections(); ++s)
    if (auto row = indexOfObjectInSection(object, int64_t(s)); uint64_t(row) != NSNotFound)
      return pathAt(row, int64_t(s));
  return {};
}

// ---- views

Ref<UIView> QWCollectionViewController::viewAtIndexPath(const IndexPath& path) {
  auto controller = existingController(path);
  return controller ? controller->view() : nullptr;
}
IndexPath QWCollectionViewController::indexPathForView(const Ref<UIView>& view) {
  auto controller = view ? cellControllerOf(*view) : nullptr;
  return controller ? controller->indexPath() : nullptr;
}

Ref<UIView> QWCollectionViewController::createViewAtIndexPath(const IndexPath& path) {
  auto controller = controllerAtIndexPath(path);
  if (!controller) return {};
  // A reused view is preferred. Only if there is none does the controller load a new one, which
  // then gets its resizing mask.
  auto view = dequeueReusableViewWithIdentifierForIndexPath(controller->identifier(), path);
  if (!view && (view = controller->loadView()))
    view->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  if (!view) {
    assertionFailure("The view has not been created");
    return {};
  }
  bindView(view, controller);
  controller->setView(view);
  controller->setupView(view);
  // A reused view may last have been shown in another orientation, so it is adjusted here, without
  // animation.
  controller->rotateViewAnimated(view, false);
  return view;
}

void QWCollectionViewController::reload() {
  if (deferWhileBusy()) return;
  runDeferringChanges([&] {
    createsItemViewControllers();
    didReload();
  });
  scheduleVisibilityUpdate();
}

// ---- changes that are reported while the list is busy

void QWCollectionViewController::runDeferringChanges(FunctionRef<void()> step) {
  // The step runs callbacks that may release the last outside reference to this list, but its
  // members are still needed afterwards.
  KeepAlive alive(this);
  {
    struct BusyScope {
      explicit BusyScope(int& steps) : steps(steps) { ++steps; }
      ~BusyScope() { --steps; }
      int& steps;
    } scope(runningSteps_);
    step();
  }
  // This has to come after the scope has lowered runningSteps_, or the list would still count as
  // busy. In nested calls, only the outermost one gets past that check.
  applyDeferredChanges();
}
// The assignment is part of the result: it is evaluated only if the list is busy, and then it
// yields true.
bool QWCollectionViewController::deferWhileBusy() { return isBusy() && (hasDeferredChanges_ = true); }
void QWCollectionViewController::applyDeferredChanges() {
  // A reload ends in this function again. The inner call returns here, and the outer loop picks up
  // changes that were deferred during that reload. The loop clears the flag before each reload, so
  // such a change isn't lost.
  if (isBusy() || !hasDeferredChanges_ || isApplyingDeferredChanges_) return;
  struct ApplyingScope {
    explicit ApplyingScope(bool& flag) : flag(flag = true) {}
    ~ApplyingScope() { flag = false; }
    bool& flag;
  } scope(isApplyingDeferredChanges_);
  while (std::exchange(hasDeferredChanges_, false)) reloadForDeferredChanges();
}
void QWCollectionViewController::reloadForDeferredChanges() { objectControllerReloadData(objectController_); }

void QWCollectionViewController::scheduleVisibilityUpdate() {
  // Several calls before the next pass lead to a single update.
  if (std::exchange(isVisibilityUpdateScheduled_, true)) return;
  DispatchQueue::mainQueue()->async([self = Ref<QWCollectionViewController>(this)] {
    // Cleared before the update, so that a change made by the update can schedule another one. The
    // captured reference keeps the list alive until then, but its view may no longer be displayed.
    self->isVisibilityUpdateScheduled_ = false;
    if (!self->isViewDisplayed()) return;
    self->updateViewsVisibility(true);
    if (self->autoFetchCollections()) self->fetchMoreData();  // the end of the list may have become visible
  });
}

// ---- changes reported by the object controller

bool QWCollectionViewController::objectControllerReloadData(From) {
  reload();
  return true;
}

void QWCollectionViewController::objectControllerDidBeginUpdating(From) {
  // Counts the batches that begin while the list is busy, so that their ends can be matched. For a
  // batch that begins during a reload, the counter goes to 1, its insertions are skipped, and its
  // end sets the counter back to 0. The deferred reload then shows the result.
  if (deferWhileBusy()) return void(++deferredBatches_);
  isInBatch_ = true;
  batchHasItemChanges_ = false;
}
void QWCollectionViewController::objectControllerDidEndUpdating(From from) {
  if (deferredBatches_) return void(--deferredBatches_);
  // An end without a begin is ignored.
  if (!std::exchange(isInBatch_, false)) return;
  // All objects may have been replaced at once, which is reported as a batch without insertions and removals. So such a
  // batch reloads everything.
  if (!batchHasItemChanges_) return void(objectControllerReloadData(from));
  runDeferringChanges([&] {
    updateItemViewControllersVisibleViewsIndexPath();
    didEndUpdates();
    // An insertion or removal also changes which rows a list with a maximum length shows at its end.
    if (hasAllControllers_ && !hasSameCountsAsObjectController()) reloadWhenIdle();
  });
  scheduleVisibilityUpdate();
}
// Detects rows that the batch left out. If sections_ holds 2 rows but the object controller
// reports 3, the result is false and the list reloads after the batch. The number of sections is
// compared first, so that the loop visits only sections that both sides have.
bool QWCollectionViewController::hasSameCountsAsObjectController() const {
  if (sections_.size() != numberOfSections()) return false;
  for (size_t s = 0; s < sections_.size(); ++s)
    if (sections_[s].size() != numberOfObjectsForSection(int64_t(s))) return false;
  return true;
}

// Runs `change` as part of the current batch. A change that is reported outside a batch gets a batch of its own. While
// the list is busy, changes are skipped, because it reloads afterwards.
void QWCollectionViewController::runInBatch(From from, FunctionRef<void()> change) {
  if (deferredBatches_) return;
  if (isInBatch_) {
    // The view's update starts with the first item change, not with the batch. A batch without
    // such changes reloads instead, so didBeginUpdates is never left without its didEndUpdates.
    if (!std::exchange(batchHasItemChanges_, true)) didBeginUpdates();
    return change();
  }
  if (deferWhileBusy()) return;
  // The qualified calls bypass overrides in subclasses, because the object controller didn't
  // report this batch. The list is idle at this point, so the begin sets isInBatch_ and the
  // recursive call takes the branch above.
  QWCollectionViewController::objectControllerDidBeginUpdating(from);
  runInBatch(from, change);
  QWCollectionViewController::objectControllerDidEndUpdating(from);
}

void QWCollectionViewController::objectControllerInsertObjectsAtIndexPaths(From from, const Array& objects,
                                                                           const Array& paths) {
  // Returning before runInBatch means that an empty insertion doesn't count as an item change.
  if (!paths->count()) return;
  runInBatch(from, [&] {
    // The view is told about the insertion only if all the cell controllers could be inserted.
    // Otherwise the comparison of counts at the end of the batch can still cause a reload.
    if (insertItemViewControllersForObjectsAtIndexPaths(objects, paths)) didInsertObjectsAtIndexPaths(objects, paths);
  });
}
void QWCollectionViewController::objectControllerRemoveObjectsAtIndexPaths(From from, const Array& objects,
                                                                           const Array& paths) {
  // Once all controllers exist, a removed row without one was never part of this list, and
  // reporting it to the view would make the counts disagree. Objects and paths are filtered
  // together, so equal indexes still belong together.
  auto knownObjects = make<NSMutableArray>(), knownPaths = make<NSMutableArray>();
  for (size_t i = 0; i < paths->count(); ++i) {
    if (hasAllControllers_ && !existingController(as<NSIndexPath>(paths[i]))) continue;
    knownObjects->addObject(objects[i]);
    knownPaths->addObject(paths[i]);
  }
  if (!knownPaths->count()) return;
  runInBatch(from, [&] {
    didRemoveObjectsAtIndexPaths(knownObjects, knownPaths);
    removeItemViewControllersForObjectsAtIndexPaths(knownObjects, knownPaths);
  });
}
void QWCollectionViewController::objectControllerInsertSectionAtIndex(From from, int64_t section) {
  runInBatch(from, [&] {
    insertItemViewControllersSectionAtIndex(section);
    didInsertSectionAtIndex(section);
  });
}
void QWCollectionViewController::objectControllerRemoveSectionAtIndex(From from, int64_t section) {
  runInBatch(from, [&] {
    didRemoveSectionAtIndex(section);
    removeItemViewControllersSectionAtIndex(section);
  });
}

// Wraps a single change, so that it takes the same route as a group of changes.
static Array arrayOfOne(const Object& object) { return arrayOf(object ? object : NSNull::null()); }
void QWCollectionViewController::objectControllerInsertObjectAtIndexPath(From from, const Object& object,
                                                                         const IndexPath& path) {
  objectControllerInsertObjectsAtIndexPaths(from, arrayOfOne(object), arrayOfOne(path));
}
void QWCollectionViewController::objectControllerRemoveObjectAtIndexPath(From from, const Object& object,
                                                                         const IndexPath& path) {
  objectControllerRemoveObjectsAtIndexPaths(from, arrayOfOne(object), arrayOfOne(path));
}
