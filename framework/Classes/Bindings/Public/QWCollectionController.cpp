/*
 * Turns the changes of a collection into row updates for a list, and the list's edits and fetch
 * requests into calls on the collection. Setting a delegate starts the observation, so the
 * collection has to be set first. Notifications go to `update` on the main thread, which counts
 * them during a move, notes them while locked, and otherwise reports them as a reload or as a
 * batch of row changes. The number of the last fetch started here is kept, so that stopping
 * doesn't cancel a fetch of another list.
 */
#include "framework/Classes/Bindings/Public/QWCollectionController.h"

#include <algorithm>

#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/RunLoops/NSThread.h"
#include "platform/Runtime/KeepAlive.h"

IMPLEMENT(QWCollectionController)

void QWCollectionController::init(const Ref<QWCollection>& collection) {
  setCollection(collection);
  setAnimateInsertionsOnReload(QWOSVersion()->doubleValue() >= 3.2);
}
void QWCollectionController::dealloc() {
  if (observedCollection_) observedCollection_->removeObserver(self());
}

// ---- the delegate

Ref<QWObjectControllerDelegate> QWCollectionController::delegate() const {
  return delegateRef() ? as<QWObjectControllerDelegate>(delegateRef()->object()) : nullptr;
}
// Replacing one delegate by another keeps the observation running, because `start` returns early
// if a collection is already observed.
void QWCollectionController::setDelegate(Ref<QWObjectControllerDelegate> delegate) {
  setDelegateRef(delegate ? QWWeakRef::weakRefWithObjectTargetAction(delegate, self(), "stop") : nullptr);
  delegate ? start() : stop();
}

void QWCollectionController::start() {
  if (!collection() || observedCollection_) return;
  // Kept apart from `collection`, which may be replaced meanwhile: the observer must be removed
  // from the same collection that it was added to.
  observedCollection_ = collection();
  observedCollection_->addObserver(self());
}
void QWCollectionController::stop() {
  auto previous = std::exchange(observedCollection_, nullptr);
  if (!previous) return;
  previous->removeObserver(self());
  cancelFetchIfStartedHere(previous);
}
void QWCollectionController::cancelStartedFetch() {
  if (observedCollection_) cancelFetchIfStartedHere(observedCollection_);
}
void QWCollectionController::cancelFetchIfStartedHere(const Ref<QWCollection>& collection) {
  // If this list started fetch 4 and another list has since started fetch 5, the numbers differ
  // and fetch 5 goes on.
  auto source = collection->feedSource();
  if (source && source->isFetching() && source->numberOfFetches() == startedFetchNumber_) collection->cancelFetch();
}

// ---- rows

int64_t QWCollectionController::numberOfShownObjects() const {
  if (!collection()) return 0;
  return hasObjectLimit() ? std::min(collection()->count(), maximumNumberOfObjectsToDisplay()) : collection()->count();
}
// With 30 objects and a limit of 20, there are 20 rows, or 21 with the spinner row.
uint64_t QWCollectionController::numberOfObjectsForSection(int64_t) const {
  return uint64_t(numberOfShownObjects() + appendSpinnerAsFooterCell());
}
Object QWCollectionController::objectAtIndexPath(const IndexPath& path) const {
  if (path->length() != 2) return {};
  if (path->row() < numberOfShownObjects()) return collection()->objectAtIndex(path->row());
  return appendSpinnerAsFooterCell() ? collection() : nullptr;
}
IndexPath QWCollectionController::indexPathForDocumentObjectAtIndex(int64_t index) const {
  return NSIndexPath::indexPathForRowInSection(index, 0);
}

// ---- requests from the list

void QWCollectionController::removeObjectAtIndexPath(const IndexPath& path) {
  if (path->length() == 2 && collection()) collection()->removeObjectAtIndex(path->row());
}
// The list already shows the object at its new position, so the removal and insertion aren't reported to it. It reloads
// if the collection refused the move, or if an observer changed the collection meanwhile.
void QWCollectionController::moveObjectFromIndexPathToIndexPath(const IndexPath& from, const IndexPath& to) {
  // The spinner row can't be moved, since it lies behind the shown objects.
  if (from->length() != 2 || to->length() != 2 || from->row() >= numberOfShownObjects()) return;
  KeepAlive alive(this);
  auto objects = collection();
  auto object = objects->objectAtIndex(from->row());
  // From here on, `update` only counts the notifications and reports nothing to the list.
  changesDuringMove_ = 0;
  // The target row is a position in the collection without the object. If 4 of 5 objects remain, a
  // drop on row 5 is clamped to 4, which appends the object.
  objects->removeObjectAtIndex(from->row());
  // The user may drop the object below the last one.
  objects->insertObjectAtIndex(object, std::clamp<int64_t>(to->row(), 0, objects->count()));
  // The removal and the insertion make 2. A refused change gives a lower count and a further
  // change a higher one. Clearing the counter before the reload lets `update` report changes
  // again.
  bool isMoved = *std::exchange(changesDuringMove_, std::nullopt) == 2;
  if (auto list = isMoved ? nullptr : delegate()) list->objectControllerReloadData(this);
}

void QWCollectionController::fetchRangeForSection(NSRange range, int64_t section) {
  if (section != 0) return assertionFailure("Invalid section");
  if (!collection()) return;
  auto cap = uint64_t(maximumNumberOfObjectsToDisplay());
  if (hasObjectLimit()) {
    if (uint64_t(collection()->count()) > cap) return;
    // With a limit of 20, location 15 and length 20 become 15 and 5. A range that starts at 25
    // becomes an empty one at 20.
    range.location = std::min(cap, range.location);
    range.length = std::min(cap - range.location, range.length);
  }
  auto source = collection()->feedSource();
  int before = source ? source->numberOfFetches() : 0;
  collection()->fetchRange(range);
  // The number only differs if this call started a new fetch, so a fetch that was already running
  // isn't taken for one of this list.
  if (source && source->numberOfFetches() != before) startedFetchNumber_ = source->numberOfFetches();
}

// The lock is a flag and not a counter, so a single `unlock` ends any number of `lock` calls.
void QWCollectionController::lock() {
  locked_ = true;
  cancelPreviousPerformRequestsWithTarget(self());
}
void QWCollectionController::unlock() {
  locked_ = false;
  if (!std::exchange(changedWhileLocked_, false)) return;
  if (auto list = delegate()) list->objectControllerReloadData(this);
}

// ---- changes of the collection

void QWCollectionController::observeValueForKeyPathOfObjectChangeContext(Key, const Object&,
                                                                         const NSKeyValueChange& change, const void*) {
  // Waiting keeps `change`, which is captured by reference, valid until the list has been told.
  NSThread::runOnMainThreadAndWait([&] { update(change); });
}

void QWCollectionController::update(const NSKeyValueChange& change) {
  if (changesDuringMove_) return void(++*changesDuringMove_);
  if (locked_) return void(changedWhileLocked_ = true);
  auto list = delegate();
  if (!list) return;
  // If another observer has already changed the collection again, the collection contains more changes than this one.
  // Until the last of them is reported, a list that can reload does so instead.
  bool wasAhead = std::exchange(hasUnreportedChanges_, change.isOutdated());
  // If change B was made before A is reported, A is outdated and reloads the list. B clears the
  // flag, but reloads too because of `wasAhead`. The next change is reported by rows again.
  if ((wasAhead || hasUnreportedChanges_) && list->objectControllerReloadData(this)) return;

  bool insertion = change.kind() == NSKeyValueChangeInsertion, removal = change.kind() == NSKeyValueChangeRemoval;
  auto objects = as<NSArray>(insertion ? change.newValue() : change.oldValue());
  // If 20 objects were inserted and the collection now has 20, it was empty before.
  bool isFirstFill = insertion && collection() && int64_t(objects->count()) == collection()->count();
  if (isFirstFill && !animateInsertionsOnReload() && list->objectControllerReloadData(this)) return;

  list->objectControllerDidBeginUpdating(this);
  if (insertion || removal) {
    auto shownObjects = make<NSMutableArray>(), paths = make<NSMutableArray>();
    size_t next = 0;
    for (auto index : *change.indexes()) {
      // The first object belongs to the first index, and so on. `next` therefore also advances for
      // objects beyond the limit, which are skipped below.
      auto& object = objects->objects()[next++];
      if (insertion && hasObjectLimit() && int64_t(index) >= maximumNumberOfObjectsToDisplay()) continue;
      shownObjects->addObject(object);
      paths->addObject(indexPathForDocumentObjectAtIndex(int64_t(index)));
    }
    insertion ? list->objectControllerInsertObjectsAtIndexPaths(this, shownObjects, paths)
              : list->objectControllerRemoveObjectsAtIndexPaths(this, shownObjects, paths);
  }
  list->objectControllerDidEndUpdating(this);
}
