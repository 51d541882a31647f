/*
 * Shows those objects of another collection that match a predicate, or all of them if there is
 * none. Each change of the collection, the predicate or the observed objects leads to
 * updateFilteredArray(), which computes the matching objects anew and compares them with the
 * current list. Only the differences are applied if possible, so observers get small insertions
 * and removals. Otherwise the whole content is exchanged. Fetching is left to the source
 * collection.
 */
#include "framework/Classes/Foundation/Public/Document/Collection/QWFilteredCollection.h"

#include "platform/Runtime/KeepAlive.h"

IMPLEMENT(QWFilteredCollection)

void QWFilteredCollection::init(const Ref<QWCollection>& collection, const Ref<NSPredicate>& predicate) {
  super::init();
  // Assigned directly, so that the list is built just once, by setCollection().
  predicate_ = predicate;
  setCollection(collection);
}
void QWFilteredCollection::dealloc() {
  stopObservingCollection();  // the content isn't removed, so observers aren't notified
  super::dealloc();
}

Ref<QWCollection> QWFilteredCollection::collection() const { return collection_; }
void QWFilteredCollection::stopObservingCollection() {
  if (!collection_) return;
  collection_->removeObserverForKeyPath(self(), "isFetching");
  collection_->removeObserver(self());
}
void QWFilteredCollection::setCollection(Ref<QWCollection> collection) {
  KeepAlive alive(this);
  stopObservingCollection();
  if (collection) {
    // Observing starts before `collection_` is written. If an observer of this write sets yet
    // another collection, the nested call can then properly unregister from this one.
    collection->addObserverForKeyPathOptionsContext(self(), "isFetching", NSKeyValueObservingOptionNew);
    collection->addObserver(self());
  }
  write<Retain>(collection_, collection, "collection");  // an observer may call this function again
  setIsFetching(collection_ && collection_->isFetching());
  updateFilteredArray(FullRebuild);
}

Ref<NSPredicate> QWFilteredCollection::predicate() const { return predicate_; }
void QWFilteredCollection::setPredicate(Ref<NSPredicate> predicate) {
  KeepAlive alive(this);
  write<Retain>(predicate_, predicate, "predicate");
  updateFilteredArray(FullRebuild);
}

// The range is passed on unchanged, so it counts the objects of the source collection and not the
// matching ones.
void QWFilteredCollection::fetchRange(NSRange range) {
  if (collection_) collection_->fetchRange(range);
}
void QWFilteredCollection::cancelFetch() {
  if (collection_) collection_->cancelFetch();
}

// ---- applying changes of the collection

void QWFilteredCollection::observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object,
                                                                       const NSKeyValueChange& change,
                                                                       const void* context) {
  // Any other key path means that the objects have changed. Only the kind of change is used, as a
  // hint for the comparison. Its indexes refer to the unfiltered list.
  if (keyPath != "isFetching")
    updateFilteredArray(change.kind() == NSKeyValueChangeInsertion ? InsertionDiff
                        : change.kind() == NSKeyValueChangeRemoval ? RemovalDiff
                                                                   : FullRebuild);
  else if (object == collection_)
    setIsFetching(collection_->isFetching());
  super::observeValueForKeyPathOfObjectChangeContext(keyPath, object, change, context);
}

void QWFilteredCollection::updateFilteredArray(UpdateType type) {
  KeepAlive alive(this);
  auto update = ++updateCount_;  // the predicate or an observer may start another update, which makes this one obsolete
  auto matchingObjects = !collection_ ? make<NSArray>()
                         : predicate_ ? collection_->objectsMatchingPredicate(predicate_)
                                      : collection_->allObjects();
  // A nested update has already brought the list up to date, and the result at hand may be older.
  if (update != updateCount_) return;
  auto currentObjects = list();
  // Without this, setting an equivalent predicate would remove and insert all objects again.
  if (type == FullRebuild && equal(matchingObjects, currentObjects)) return;

  auto removed = make<NSMutableIndexSet>(), inserted = make<NSMutableIndexSet>();
  auto objects = make<NSMutableArray>();
  auto compare = [&](UpdateType type) {
    return compareArrayWithArrayUpdateTypeIndexSetToRemoveObjectsToInsertIndexSetToInsert(
        currentObjects, matchingObjects, type, removed, objects, inserted);
  };
  if (!compare(type)) compare(FullRebuild);  // the predicate's result has changed for other objects, too
  // The removal has to come first, because the indexes to insert refer to the finished list.
  // Observers of the removal may start a newer update, and then the insertion is skipped.
  if (removed->rangeCount()) QWArrayCollection::removeObjectsAtIndexes(removed);
  if (inserted->rangeCount() && update == updateCount_) QWArrayCollection::insertObjectsAtIndexes(objects, inserted);
}

bool QWFilteredCollection::compareArrayWithArrayUpdateTypeIndexSetToRemoveObjectsToInsertIndexSetToInsert(
    const Array& array, const Array& other, UpdateType type, const Ref<NSMutableIndexSet>& indexSetToRemove,
    const Ref<NSMutableArray>& objectsToInsert, const Ref<NSMutableIndexSet>& indexSetToInsert) {
  indexSetToRemove->removeAllIndexes();
  indexSetToInsert->removeAllIndexes();
  objectsToInsert->removeAllObjects();
  auto &before = array->objects(), &after = other->objects();
  // Replacing [a, b] by [b, c, d] removes the indexes 0 and 1 and inserts 0 to 2, even though b
  // stays.
  if (type == FullRebuild) {
    indexSetToRemove->addIndexesInRange({0, before.size()});
    indexSetToInsert->addIndexesInRange({0, after.size()});
    objectsToInsert->setArray(other);
    return true;
  }

  // Looks for the objects of the shorter list in the longer one. All others were inserted or removed.
  bool insertion = type == InsertionDiff;
  auto &longer = insertion ? after : before, &shorter = insertion ? before : after;
  size_t matched = 0;
  // Example for an insertion: from [a, c] to [a, b, c], a and c are matched in order, and b is
  // inserted at 1. From [a, c] to [c, b], a is never found, so `matched` stays 0.
  for (size_t i = 0; i < longer.size(); ++i) {
    if (matched < shorter.size() && (shorter[matched] == longer[i] || equal(shorter[matched], longer[i]))) {
      ++matched;
    } else if (insertion) {
      objectsToInsert->addObject(longer[i]);
      indexSetToInsert->addIndex(i);
    } else {
      indexSetToRemove->addIndex(i);
    }
  }
  // If this is false, the collected indexes don't lead from one list to the other, and the caller
  // must compare again with FullRebuild.
  return matched == shorter.size();
}
