#include "framework/Classes/Foundation/Public/Document/Collection/QWAggregateCollection.h"

#include <algorithm>

#include "platform/Foundation/RunLoops/NSThread.h"
#include "platform/Runtime/KeepAlive.h"

IMPLEMENT(QWAggregateCollection)

void QWAggregateCollection::init(const Array& collections) {
  super::init();
  setCollections(collections);
}
void QWAggregateCollection::dealloc() {
  stopObservingMembers();  // the content isn't removed, so observers aren't notified
  super::dealloc();
}

Array QWAggregateCollection::collections() const { return collections_; }
void QWAggregateCollection::stopObservingMembers() {
  for (auto& m : std::exchange(members_, {})) {
    m.collection->removeObserverForKeyPath(self(), "isFetching");
    m.collection->removeObserver(self());
  }
}
void QWAggregateCollection::setCollections(Array collections) {
  KeepAlive alive(this);
  auto all = collections ? collections->copied() : make<NSArray>();
  stopObservingMembers();
  for (auto& c : all)
    if (auto member = as<QWCollection>(c)) members_.push_back({member, notShown});
  for (auto& m : members_) {
    m.collection->addObserverForKeyPathOptionsContext(self(), "isFetching", NSKeyValueObservingOptionNew);
    m.collection->addObserver(self());
  }
  write<Retain>(collections_, all,
                "collections");  // an observer may call setCollections() again, so `members_` is already up to date
  updateArray();
  setIsFetching(allCollections_isFetching());
}

bool QWAggregateCollection::allCollections_isFetching() const {
  return std::any_of(members_.begin(), members_.end(), [](auto& m) { return m.collection->isFetching(); });
}
int64_t QWAggregateCollection::indexOffsetForCollection(const Ref<QWCollection>& collection) const {
  int64_t offset = 0;
  for (auto& m : members_) {
    if (m.collection == collection) break;
    offset += m.collection->count();
  }
  return offset;
}

// These functions loop over a copy of `members_`, because an observer may set other collections meanwhile.
void QWAggregateCollection::fetchRange(NSRange range) {
  for (auto& m : std::vector(members_)) m.collection->fetchRange(range);
}
void QWAggregateCollection::cancelFetch() {
  for (auto& m : std::vector(members_)) m.collection->cancelFetch();
}

// ---- applying changes of the members

void QWAggregateCollection::observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object,
                                                                        const NSKeyValueChange& change,
                                                                        const void* context) {
  // Members may change on any thread. Their changes are applied one after the other on the main thread.
  bool isContent = keyPath != "isFetching";
  NSThread::runOnMainThreadAndWait(
      [&] { isContent ? applyCollectionChange(object, change) : setIsFetching(allCollections_isFetching()); });
  super::observeValueForKeyPathOfObjectChangeContext(keyPath, object, change, context);
}

void QWAggregateCollection::applyCollectionChange(const Object& collection, const NSKeyValueChange& change) {
  ++updateCount_;
  bool insertion = change.kind() == NSKeyValueChangeInsertion, removal = change.kind() == NSKeyValueChangeRemoval;
  int64_t more = insertion || removal ? int64_t(change.indexes()->count()) : 0;
  if (removal) more = -more;
  int64_t offset = 0;
  for (auto& m : members_) {
    if (more && m.collection == collection && m.shownCount + more == m.collection->count()) {
      auto indexes = make<NSMutableIndexSet>();
      indexes->addIndexes(change.indexes());
      indexes->shiftIndexesStartingAtIndexBy(0, offset);
      m.shownCount += more;
      return insertion ? QWArrayCollection::insertObjectsAtIndexes(as<NSArray>(change.newValue()), indexes)
                       : QWArrayCollection::removeObjectsAtIndexes(indexes);
    }
    offset += m.shownCount;
  }
  // The complete list of a member was set, or the member has changed without a notification.
  equal(joinedObjects(), list()) ? updateMemberCounts() : updateArray();
}

Array QWAggregateCollection::joinedObjects() const {
  auto all = make<NSMutableArray>();
  for (auto& m : members_) all->addObjectsFromArray(m.collection->allObjects());
  return all;
}
void QWAggregateCollection::updateMemberCounts() {
  for (auto& m : members_) m.shownCount = m.collection->count();
}
void QWAggregateCollection::updateArray() {
  KeepAlive alive(this);
  auto update = ++updateCount_;
  for (auto& m : members_) m.shownCount = notShown;
  QWArrayCollection::removeAllObjects();
  if (update != updateCount_) return;  // an observer has changed a member, and the list was updated for that
  updateMemberCounts();
  auto all = joinedObjects();
  QWArrayCollection::insertObjectsAtIndexes(all, make<NSIndexSet>(NSRange{0, all->count()}));
}
