// A collection whose content is an array property of another object. Edits change this property, and observers are
// notified of all its changes, even if they are made without the collection.
#pragma once
#include "framework/Classes/Foundation/Public/Document/Collection/QWCollection.h"
#include "framework/Classes/Foundation/Public/Runtime/QWProperty.h"

class QWArrayProxyCollection : public QWCollection {
  OBJECT(QWArrayProxyCollection, QWCollection)
  PROPERTY(Ref<QWProperty>, property, setProperty)

  void init(const Ref<QWProperty>& property);

  int64_t count() const override { return int64_t(list()->count()); }
  Array allObjects() const override { return list()->copied(); }
  Object objectAtIndex(int64_t index) const override { return list()->objectAtIndex(size_t(index)); }
  bool containsObject(const Object& object) const override { return list()->containsObject(object); }
  Array objectsMatchingPredicate(const Ref<NSPredicate>& predicate) const override;
  int64_t indexOfObject(const Object& object) const override { return int64_t(list()->indexOfObject(object)); }
  int64_t indexOfObjectIdenticalTo(const Object& object) const override {
    return int64_t(list()->indexOfObjectIdenticalTo(object));
  }

  void insertObjectsAtIndexes(const Array& objects, const IndexSet& indexes) override;
  void removeObjectsAtIndexes(const IndexSet& indexes) override;
  void removeAllObjects() override;
  void replaceObjectAtIndexByObject(int64_t index, const Object& object) override;

  void addObserver(const Object& observer) override;
  void removeObserver(const Object& observer) override;

 protected:
  // Reads and edits the array. The edits notify its observers.
  virtual Array list() const;
  virtual void insertIntoList(const Array& objects, const IndexSet& indexes);
  virtual void removeFromList(const IndexSet& indexes);
  virtual void clearList();

  void notifyCountAndDelegate();

 private:
  struct Edit;
  void performEdit(FunctionRef<void()> write, FunctionRef<void()> runBlock);
  // Calls `use` with the object and the key path that observers of this collection observe. Does nothing if the object
  // was destroyed. If the key path isn't a string, only logs this.
  void withObservedProperty(FunctionRef<void(NSObject& owner, Key keyPath)> use) const;
};
