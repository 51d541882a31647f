/*
 * Provides what all collections share: initialization, convenience edits, paging from a feed
 * source, and copying. The convenience edits all end in the basic index set functions, which only
 * assert here and are left to subclasses. fetchRange() asks the source for the objects after the
 * current end, and the source answers its delegate through feedSourceDidFetchItemsRange(), which
 * inserts the page. Several collections can share one source, but only its delegate receives pages
 * and may cancel the fetch.
 */
#include "framework/Classes/Foundation/Public/Document/Collection/QWCollection.h"

#include <algorithm>

#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/Foundation/Public/Document/NSObject+QWObject.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "platform/Runtime/KeepAlive.h"

IMPLEMENT(QWCollection)

Ref<QWCollection> QWCollection::collectionOfClass(Class& declared) {
  return as<QWCollection>((&declared == &theClass() ? QWArrayCollection::theClass() : declared).create());
}
QWCollection::QWCollection() { awaitsInit_ = true; }
void QWCollection::init() { postInit(); }
void QWCollection::init(const Ref<QWFeedSource>& source) {
  setFeedSource(source);
  postInit();
}
void QWCollection::init(const Array& objects) {
  // postInit() sets the count to 0, so it has to run before the objects are added.
  postInit();
  addObjectsFromArray(objects);
}
// Stops observing the source, and if this collection is its delegate, also resets the delegate and
// cancels the fetch.
void QWCollection::dealloc() { setFeedSource(nullptr); }
void QWCollection::postInit() {
  awaitsInit_ = false;
  setCount(0);
  setIsFetching(false);
}

// ---- implemented by subclasses

static void abstractImplementation(std::source_location place = std::source_location::current()) {
  assertionFailure("Abstract Implementation", place);
}
Array QWCollection::allObjects() const {
  abstractImplementation();
  return make<NSArray>();
}
Object QWCollection::objectAtIndex(int64_t) const {
  abstractImplementation();
  return {};
}
bool QWCollection::containsObject(const Object&) const {
  abstractImplementation();
  return false;
}
Array QWCollection::objectsMatchingPredicate(const Ref<NSPredicate>&) const {
  abstractImplementation();
  return make<NSArray>();
}
void QWCollection::insertObjectsAtIndexes(const Array&, const IndexSet&) { abstractImplementation(); }
void QWCollection::removeObjectsAtIndexes(const IndexSet&) { abstractImplementation(); }
void QWCollection::removeAllObjects() { abstractImplementation(); }
void QWCollection::replaceObjectAtIndexByObject(int64_t, const Object&) { abstractImplementation(); }
void QWCollection::addObserver(const Object&) { abstractImplementation(); }
void QWCollection::removeObserver(const Object&) { abstractImplementation(); }

// ---- convenience functions

int64_t QWCollection::indexOfObject(const Object& object) const { return int64_t(allObjects()->indexOfObject(object)); }
int64_t QWCollection::indexOfObjectIdenticalTo(const Object& object) const {
  return int64_t(allObjects()->indexOfObjectIdenticalTo(object));
}

void QWCollection::addObject(const Object& object) { insertObjectAtIndex(object, count()); }
void QWCollection::addObjectsFromArray(const Array& objects) {
  if (!objects) return;
  // With three objects in the list and two new ones, the indexes are 3 and 4.
  insertObjectsAtIndexes(objects, make<NSIndexSet>(NSRange{uint64_t(count()), objects->count()}));
}
void QWCollection::insertObjectAtIndex(const Object& object, int64_t index) {
  insertObjectsAtIndexes(arrayOf(object), make<NSIndexSet>(uint64_t(index)));
}
void QWCollection::removeObjectAtIndex(int64_t index) { removeObjectsAtIndexes(make<NSIndexSet>(uint64_t(index))); }
void QWCollection::removeObject(const Object& object) {
  if (auto index = indexOfObjectIdenticalTo(object); uint64_t(index) != NSNotFound) removeObjectAtIndex(index);
}

// ---- fetching pages

Ref<QWFeedSource> QWCollection::feedSource() const { return feedSource_; }

void QWCollection::setFeedSource(Ref<QWFeedSource> source) {
  KeepAlive alive(this);
  auto previous = feedSource_;
  // The source may have another delegate: a collection that uses it now, or the original that this collection is a copy
  // of. Then its fetch goes on.
  bool wasDelegate = previous && previous->hasDelegate(*this);
  if (wasDelegate) previous->setDelegate(nullptr);
  if (source) source->setDelegate(this);
  shareFeedSource(source);
  // Cancelling comes last, when the previous source no longer has this collection as delegate or
  // observer. Whatever the cancelled fetch still reports can't be taken for news of the new
  // source.
  if (wasDelegate) previous->cancelFetch();
}
void QWCollection::shareFeedSource(const Ref<QWFeedSource>& source) {
  // The old registration is removed before the new one is added. This keeps them balanced even if
  // the same source is set again.
  if (feedSource_) feedSource_->removeObserverForKeyPath(self(), "isFetching");
  if (source) source->addObserverForKeyPathOptionsContext(self(), "isFetching", NSKeyValueObservingOptionNew);
  write<Retain>(feedSource_, source, "feedSource");  // an observer may call this function again
  // Reads `feedSource_` and not `source`, which may already have been replaced during the write.
  setIsFetching(feedSource_ && feedSource_->isFetching());
}
void QWCollection::observeValueForKeyPathOfObjectChangeContext(Key, const Object& object, const NSKeyValueChange&,
                                                               const void*) {
  if (feedSource_ && object == feedSource_) setIsFetching(feedSource_->isFetching());
}

// Only the end of the range counts. With 20 objects, the range {0, 50} requests {20, 30}, and {0,
// 20} requests nothing.
void QWCollection::fetchRange(NSRange range) {
  auto end = int64_t(range.end());
  if (!feedSource_ || count() >= end) return;
  KeepAlive alive(this);  // the page may arrive immediately, and an observer may then release the collection
  // The start is stored before the request, since the page may arrive during the call. If the
  // source refuses the request, the previous value returns, so that a page still on its way is
  // recognized.
  auto begin = uint64_t(count()), previous = std::exchange(nextPageStart_, begin);
  if (!feedSource_->fetchRange({begin, uint64_t(end) - begin})) nextPageStart_ = previous;
  if (auto run = startFetchingBlock()) run(range);
}
void QWCollection::cancelFetch() {
  // A collection that merely shares the source, such as a copy, must not stop the fetch of the
  // delegate.
  if (feedSource_ && feedSource_->hasDelegate(*this)) feedSource_->cancelFetch();
}

bool QWCollection::isCurrentFeedSource(const Ref<QWFeedSource>& source) const {
  if (source == feedSource_) return true;
  assertionFailure("Not registered on the right feedSource");
  return false;
}
void QWCollection::feedSourceDidFetchItemsRange(const Ref<QWFeedSource>& source, const Array& items, NSRange range) {
  if (!isCurrentFeedSource(source)) return;
  // A page that was requested for the end of the list is appended, even if the list has changed since.
  auto end = uint64_t(count());
  // Example: a page was requested at 20. If five objects have been removed since, it is inserted
  // at 15, and if two were added, at 22. The stored start is used up by this. A page with another
  // start keeps its place, unless that lies behind the end.
  if (range.location == std::exchange(nextPageStart_, NSNotFound) || range.location > end) range.location = end;
  auto indexes = make<NSIndexSet>(range);
  // The insertion sends its own notifications first. The delegate and the block then learn that
  // the objects came from a fetch.
  insertObjectsAtIndexes(items, indexes);
  if (auto d = delegate()) d->documentCollectionDidFetchItemsAtRange(this, items, range);
  if (auto run = endFetchingBlock()) run(items, indexes);
}
void QWCollection::feedSourceDidFailWithError(const Ref<QWFeedSource>& source, const Ref<NSError>& error) {
  if (!isCurrentFeedSource(source)) return;
  if (auto d = delegate()) d->documentCollectionFetchDidFailWithError(this, error);
}

// ---- copying

Object QWCollection::copy() const {
  auto copy = as<QWCollection>(isa().create());
  copyPropertiesFromObject(*copy, self());
  // Property copying leaves out the source, so it is passed on here. The copy follows its
  // `isFetching` but doesn't become its delegate.
  copy->shareFeedSource(feedSource_);
  return copy;
}
void QWCollection::feedSourceExtendedAttributes(QWPropertyExtendedAttributes& attributes) {
  attributes.setSerializable(false);
  attributes.setCopiable(false);  // a copy shares the source, but only the original gets its pages
}
// Collections that differ only in their delegate can still be equal, as comparing and hashing
// ignore it.
void QWCollection::delegateExtendedAttributes(QWPropertyExtendedAttributes& attributes) {
  attributes.setSerializable(false);
  attributes.setComparable(false);
  attributes.setHashable(false);
}
