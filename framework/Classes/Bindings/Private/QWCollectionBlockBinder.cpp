#include "framework/Classes/Bindings/Private/QWCollectionBlockBinder.h"

IMPLEMENT(QWCollectionBlockBinder)

void QWCollectionBlockBinder::init() {
  super::init();
  setEvents(QWCollectionBindingEvent::all);
}

bool QWCollectionBlockBinder::startObserving(const Object& collection) {
  if (!collection) return true;
  collectionController_ = make<QWCollectionController>(as<QWCollection>(collection));
  collectionController_->setDelegate(this);
  return true;
}
void QWCollectionBlockBinder::stopObserving(const Object&) {
  if (auto controller = std::exchange(collectionController_, nullptr)) controller->setDelegate(nullptr);
}

void QWCollectionBlockBinder::objectControllerInsertObjectsAtIndexPaths(const Ref<QWObjectController>&,
                                                                        const Array& objects, const Array& paths) {
  sendEventWithObjectsIndexes(QWCollectionBindingEvent::insertion, objects, paths);
}
void QWCollectionBlockBinder::objectControllerRemoveObjectsAtIndexPaths(const Ref<QWObjectController>&,
                                                                        const Array& objects, const Array& paths) {
  sendEventWithObjectsIndexes(QWCollectionBindingEvent::removal, objects, paths);
}
void QWCollectionBlockBinder::sendEventWithObjectsIndexes(int64_t event, const Array& objects, const Array& paths) {
  if (!(events() & event) || !block_) return;
  auto indexes = make<NSMutableIndexSet>();
  for (auto& path : *paths) indexes->addIndex(uint64_t(as<NSIndexPath>(path)->row()));
  deliver(arrayOf(event, objects, indexes));
}
void QWCollectionBlockBinder::execute(const Object& event) {
  auto parts = as<NSArray>(event);
  if (block_) block_(unboxed<int64_t>(parts[0]), as<NSArray>(parts[1]), as<NSIndexSet>(parts[2]));
}

void QWCollectionBlockBinder::reset() {
  super::reset();
  setEvents(QWCollectionBindingEvent::all);
  block_ = {};
}
