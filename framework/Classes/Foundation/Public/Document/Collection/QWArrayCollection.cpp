/*
 * Stores a collection's objects in a mutable array of its own, and falls back to the property
 * access of the base class as soon as another property is set. `property_` is the switch that the
 * list functions test. Edits normally enter through the base class, which calls insertIntoList()
 * and its siblings here. These wrap the write in change(), so that observers of the array learn
 * the affected indexes.
 */
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"

#include "platform/Runtime/KeepAlive.h"

IMPLEMENT(QWArrayCollection)

static constexpr char objectsKey[] = "collectionObjects";

Array QWArrayCollection::collectionObjects() const { return collectionObjects_; }
// The objects are copied into a new mutable array, and null becomes an empty one. The other
// functions can therefore edit `collectionObjects_` without testing it.
void QWArrayCollection::setCollectionObjects(Array objects) {
  write<Retain>(collectionObjects_, make<NSMutableArray>(objects ? objects->objects() : std::vector<Object>()),
                objectsKey);
}
// Dropping `property_` makes list() read the new array, even if the collection showed another
// property before.
void QWArrayCollection::setObjects(const Array& objects) {
  collectionObjects_ = make<NSMutableArray>(objects ? objects->objects() : std::vector<Object>());
  property_ = nullptr;
}

void QWArrayCollection::insertCollectionObjectsAtIndexes(const Array& objects, const IndexSet& indexes) {
  collectionObjects_->insertObjectsAtIndexes(objects, indexes);
}
void QWArrayCollection::removeCollectionObjectsAtIndexes(const IndexSet& indexes) {
  collectionObjects_->removeObjectsAtIndexes(indexes);
}

Ref<QWProperty> QWArrayCollection::property() const {
  return property_ ? property_ : QWProperty::weakPropertyWithObjectKeyPath(self(), objectsKey);
}

// If no other property was set, these functions access the collection's own array directly, which is faster.
Array QWArrayCollection::list() const { return property_ ? super::list() : collectionObjects_; }
void QWArrayCollection::insertIntoList(const Array& objects, const IndexSet& indexes) {
  if (property_) return super::insertIntoList(objects, indexes);
  change(objectsKey, [&] { insertCollectionObjectsAtIndexes(objects, indexes); },
         {NSKeyValueChangeInsertion, indexes, objects->copy()});
}
void QWArrayCollection::removeFromList(const IndexSet& indexes) {
  if (property_) return super::removeFromList(indexes);
  change(objectsKey, [&] { removeCollectionObjectsAtIndexes(indexes); }, {NSKeyValueChangeRemoval, indexes});
}
// Observers see clearing as an ordinary removal: with three objects, the indexes 0 to 2 are
// removed.
void QWArrayCollection::clearList() {
  if (property_) return super::clearList();
  removeFromList(make<NSIndexSet>(NSRange{0, collectionObjects_->count()}));
}

// Adds a single object without creating lists or index sets, unless an observer reads them. Subclasses may override
// insertObjectsAtIndexes(), so it is called for them instead.
void QWArrayCollection::insertObjectAtIndex(const Object& object, int64_t index) {
  // An add block needs an array and an index set, so its presence also leads to the general path.
  if (property_ || addObjectsBlock_ || &isa() != &theClass()) return super::insertObjectAtIndex(object, index);
  KeepAlive alive(this);
  auto position = uint64_t(index);
  change(
      objectsKey, [&] { collectionObjects_->insertObjectAtIndex(object, position); },
      NSKeyValueChange::insertion(position));
  notifyCountAndDelegate();
}

Object QWArrayCollection::copy() const {
  auto copy = as<QWArrayCollection>(super::copy());
  // list() is what the collection currently shows, so the copy gets these objects even if they
  // come from another property.
  copy->setObjects(list());
  return copy;
}

void QWArrayCollection::encodeWithCoder(NSCoder& coder) { coder.encodeObjectForKey(allObjects(), objectsKey); }
bool QWArrayCollection::initWithCoder(NSCoder& coder) {
  QWCollection::init();
  setObjects(as<NSArray>(coder.decodeObjectForKey(objectsKey)));
  // setObjects() doesn't notify, so the count, which init() has set to 0, is updated here.
  setCount(count());
  return true;
}
