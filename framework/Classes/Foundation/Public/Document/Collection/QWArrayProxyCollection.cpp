/*
 * Implements a list on top of an array property that belongs to another object. A public edit
 * first saves what its block will need, then performEdit() writes through the virtual list
 * functions, updates the count, calls the delegate and finally runs the block. Subclasses can
 * replace the storage by overriding the list functions, while the order of notifications stays
 * here. Observers are registered with the property's owner and not with the collection.
 */
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayProxyCollection.h"

#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "platform/Foundation/Text/NSPredicate.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/Runtime/WorkInProgress.h"

IMPLEMENT(QWArrayProxyCollection)

void QWArrayProxyCollection::init(const Ref<QWProperty>& property) {
  QWCollection::init();
  // A property that is declared as an array may still be null. Without such a declaration, its
  // current value has to be an array.
  bool isDeclared = property && property->type() && property->type()->isKindOf(NSArray::theClass());
  if (!isDeclared && !(property && is<NSArray>(property->value()))) assertionFailure("invalid property");
  setProperty(property);
}

// A missing property or a null value reads as an empty list, so callers needn't test the result.
Array QWArrayProxyCollection::list() const {
  auto list = property_ ? as<NSArray>(property_->value()) : Array();
  return list ? list : make<NSArray>();
}
void QWArrayProxyCollection::insertIntoList(const Array& objects, const IndexSet& indexes) {
  if (property_) property_->insertObjectsAtIndexes(objects, indexes);
}
void QWArrayProxyCollection::removeFromList(const IndexSet& indexes) {
  if (property_) property_->removeObjectsAtIndexes(indexes);
}
void QWArrayProxyCollection::clearList() {
  if (property_) property_->removeAllObjects();
}

Array QWArrayProxyCollection::objectsMatchingPredicate(const Ref<NSPredicate>& predicate) const {
  return filteredArrayUsingPredicate(list(), predicate);
}

// ---- edits
// Observers of the objects are notified first, then those of the count, the delegate and the block.

void QWArrayProxyCollection::notifyCountAndDelegate() {
  setCount(count());
  if (auto d = delegate()) d->documentCollectionDidChange(this);
}

// An edit that is being made. Its observers may edit the collection again. In this case, the remaining notifications of
// the outer edit are sent before the inner edit notifies the delegate and runs its block.
struct QWArrayProxyCollection::Edit {
  const QWArrayProxyCollection* collection;
  FunctionRef<void()> runBlock;
  bool isDelegateNotified = false, isBlockCalled = false;
};
// Example: an observer of insertion A makes insertion B. When B has been written, the loop below
// first notifies for A and runs its block, then does the same for B. Back in A, both flags are set
// and nothing is sent twice.
void QWArrayProxyCollection::performEdit(FunctionRef<void()> write, FunctionRef<void()> runBlock) {
  KeepAlive alive(this);
  Edit edit{this, runBlock};
  WorkInProgress<Edit*> now(&edit);
  try {
    write();
  } catch (const NSException& e) {
    // A failed write ends the edit here, without count update, delegate call or block. Exceptions
    // of properties that aren't read-only go on to the caller.
    if (!property_ || !property_->isReadOnly()) throw;
    return QWDebugLog(self(), "%@",
                      e.reason);  // a read-only property whose list can't be edited in place
  }
  WorkInProgress<Edit*>::each([&](Edit* e) {
    // Edits of other collections can be in progress too, for example when an observer of one
    // collection edits another.
    if (e->collection != this) return;
    // Each flag is set before the call, because the delegate or the block may edit the collection
    // again and reach this loop while the call is still running.
    if (!std::exchange(e->isDelegateNotified, true)) notifyCountAndDelegate();
    if (!std::exchange(e->isBlockCalled, true)) e->runBlock();
  });
}

void QWArrayProxyCollection::insertObjectsAtIndexes(const Array& objects, const IndexSet& indexes) {
  if (!objects || !objects->count()) return;
  auto added = as<NSArray>(objects->copy());  // `objects` may be the edited list itself
  performEdit([&] { insertIntoList(objects, indexes); },
              [&] {
                if (auto run = addObjectsBlock()) run(added, indexes);
              });
}
void QWArrayProxyCollection::removeObjectsAtIndexes(const IndexSet& indexes) {
  // The block gets the removed objects, which can only be read before the write.
  auto removed = list()->objectsAtIndexes(indexes);
  performEdit([&] { removeFromList(indexes); },
              [&] {
                if (auto run = removeObjectsBlock()) run(removed, indexes);
              });
}
void QWArrayProxyCollection::removeAllObjects() {
  if (!count()) return;
  performEdit([&] { clearList(); },
              [&] {
                if (auto run = clearBlock()) run();
              });
}
void QWArrayProxyCollection::replaceObjectAtIndexByObject(int64_t index, const Object& object) {
  // The object is replaced directly in the array, without going through the property, so this
  // needs a mutable list.
  auto mutableList = as<NSMutableArray>(list());
  if (!mutableList) return assertionFailure("the list can't be changed in place");
  auto previous = mutableList->objectAtIndex(size_t(index));
  performEdit([&] { mutableList->replaceObjectAtIndexWithObject(size_t(index), object); },
              [&] {
                if (auto run = replaceObjectBlock()) run(object, previous, index);
              });
}

// ---- observers

void QWArrayProxyCollection::withObservedProperty(FunctionRef<void(NSObject& owner, Key keyPath)> use) const {
  // Calls the accessor instead of reading `property_`, since QWArrayCollection returns a property
  // for its own array when none was set.
  auto property = this->property();
  auto owner = property ? property->object() : Object();
  if (!owner) return;
  if (auto path = as<NSString>(property->keyPath())) return use(*owner, path);
  QWDebugLog(self(), "could not observe non string keypath for array property : %@", property);
}
void QWArrayProxyCollection::addObserver(const Object& observer) {
  withObservedProperty([&](NSObject& owner, Key keyPath) {
    owner.addObserverForKeyPathOptionsContext(observer, keyPath,
                                              NSKeyValueObservingOptionNew | NSKeyValueObservingOptionOld);
  });
}
// The owner is looked up again, so an observer has to be removed before the collection gets a
// different property.
void QWArrayProxyCollection::removeObserver(const Object& observer) {
  withObservedProperty([&](NSObject& owner, Key keyPath) { owner.removeObserverForKeyPath(observer, keyPath); });
}
