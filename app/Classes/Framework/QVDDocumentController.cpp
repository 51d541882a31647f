#include "app/Classes/Framework/QVDDocumentController.h"

#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"
#include "platform/Runtime/Log.h"

IMPLEMENT(QVDDocumentController)

void QVDDocumentController::init(const Ref<QVDDocumentProtocol>& document, const String& key) {
  setDocument(document);
  setKey(key);
  setAnimateFirstInsertion(QWOSVersion()->doubleValue() >= 3.2);
  if (document) document->retainObjectsForKey(key);
}
void QVDDocumentController::dealloc() {
  if (isObservingList_) setObservingList(false);  // before the release, which may remove the list
  if (auto document = this->document()) document->releaseObjectsForKey(key());
  super::dealloc();
}

void QVDDocumentController::setObservingList(bool observing) {
  auto document = this->document();
  if (!document) return;
  isObservingList_ = observing;
  observing ? document->addObserverForKey(this, key()) : document->removeObserverForKey(this, key());
}
void QVDDocumentController::viewWillAppear() {
  auto document = this->document();
  if (!document || isObservingList_) return;
  setObservingList(true);
  if (document->objectsForKey(key())->count()) return;
  if (auto source = document->dataSourceForKey(key())) fetchNextItems(source, 10);
}
void QVDDocumentController::viewWillDisappear() {
  auto document = this->document();
  if (!document || !isObservingList_) return;
  setObservingList(false);
  if (auto source = document->dataSourceForKey(key())) source->cancelFetch();
}

// ---- rows

int64_t QVDDocumentController::numberOfObjectsForSection(int64_t) const {
  auto document = this->document();
  if (!document) return 0;
  return int64_t(document->objectsForKey(key())->count()) + bool(document->dataSourceForKey(key()));
}
Object QVDDocumentController::objectAtIndexPath(const IndexPath& path) const {
  auto document = this->document();
  if (!document || !path || path->length() != 2) return {};
  auto list = document->objectsForKey(key());
  return uint64_t(path->row()) < list->count() ? list->objectAtIndex(uint64_t(path->row()))
                                               : Object(document->dataSourceForKey(key()));
}
void QVDDocumentController::removeObjectAtIndexPath(const IndexPath& path) {
  if (auto object = objectAtIndexPath(path)) document()->removeObjectsForKey(arrayOf(object), key());
}
// Objects can't be moved below the source's row, which is the last one.
IndexPath QVDDocumentController::targetIndexPathForMoveFromRowAtIndexPathToProposedIndexPath(
    const IndexPath&, const IndexPath& proposed) const {
  auto document = this->document();
  auto count = document ? int64_t(document->objectsForKey(key())->count()) : 0;
  return proposed->row() < count ? proposed : NSIndexPath::indexPathForRowInSection(std::max<int64_t>(0, count - 1), 0);
}
// The table has already moved the row, so the controller doesn't observe the list during the change.
void QVDDocumentController::moveObjectFromIndexPathToIndexPath(const IndexPath& from, const IndexPath& to) {
  auto object = objectAtIndexPath(from);
  if (!object || !to || to->length() != 2 || from->row() == to->row()) return;
  bool wasObserving = isObservingList_;
  if (wasObserving) setObservingList(false);
  if (auto library = as<QVDPersistentDocument>(Object(document()))) {
    library->moveObjectToIndexForKey(object, uint64_t(to->row()), key());
    library->save();
  }
  if (wasObserving) setObservingList(true);
}
void QVDDocumentController::fetchRangeForSection(NSRange range, int64_t section) {
  if (section) return assertionFailure("Invalid section");
  auto document = this->document();
  if (!document) return;
  if (range.location) --range.location;  // the table's count includes the source's row
  document->fetchRangeForKey(range, key());
}

// ---- changes

IndexPath QVDDocumentController::indexPathForDocumentObjectAtIndex(int64_t index) const {
  return NSIndexPath::indexPathForRowInSection(index, 0);
}
void QVDDocumentController::observeValueForKeyPathOfObjectChangeContext(Key, const Object&,
                                                                        const NSKeyValueChange& change, const void*) {
  auto currentDelegate = delegate();
  if (!currentDelegate) return;
  bool inserts = change.kind() == NSKeyValueChangeInsertion;
  bool isFirst = inserts && as<NSArray>(change.newValue())->count() == document()->objectsForKey(key())->count();
  if (isFirst && !animateFirstInsertion() && currentDelegate->objectControllerReloadData(this)) return;
  currentDelegate->objectControllerDidBeginUpdating(this);
  if (inserts)
    notifyDelegateForEach(&QVDObjectControllerDelegate::objectControllerInsertObjectAtIndexPath, change.indexes(),
                          as<NSArray>(change.newValue()));
  if (change.kind() == NSKeyValueChangeRemoval)
    notifyDelegateForEach(&QVDObjectControllerDelegate::objectControllerRemoveObjectAtIndexPath, change.indexes(),
                          as<NSArray>(change.oldValue()));
  currentDelegate->objectControllerDidEndUpdating(this);
}
void QVDDocumentController::notifyDelegateForEach(Notice notice, const IndexSet& indexes, const Array& objects) {
  auto currentDelegate = delegate();
  uint64_t k = 0;
  for (auto index : *indexes) {
    if (k >= objects->count()) return assertionFailure("Problem with observer change newModels");
    (currentDelegate.get()->*notice)(this, objects->objectAtIndex(k++),
                                     indexPathForDocumentObjectAtIndex(int64_t(index)));
  }
}
