// Contains the objects of another collection that match a predicate, in the same order. It is updated when that
// collection changes, and can't be edited itself.
#pragma once
#include "framework/Classes/Foundation/Public/Document/Collection/QWDerivedCollection.h"

class QWFilteredCollection : public QWDerivedCollection {
  OBJECT(QWFilteredCollection, QWDerivedCollection)
  ACCESSORS(Ref<QWCollection>, collection, setCollection)
  ACCESSORS(Ref<NSPredicate>, predicate, setPredicate)  // null accepts all objects

  void init(const Ref<QWCollection>& collection, const Ref<NSPredicate>& predicate);
  void dealloc() override;

  void fetchRange(NSRange range) override;
  void cancelFetch() override;

  enum UpdateType { FullRebuild, InsertionDiff, RemovalDiff };
  void updateFilteredArray(UpdateType type);
  // Determines which objects must be removed from `array`, and then inserted, to get `other`. Returns false if the
  // lists differ by more than the insertions or removals that `type` allows.
  static bool compareArrayWithArrayUpdateTypeIndexSetToRemoveObjectsToInsertIndexSetToInsert(
      const Array& array, const Array& other, UpdateType type, const Ref<NSMutableIndexSet>& indexSetToRemove,
      const Ref<NSMutableArray>& objectsToInsert, const Ref<NSMutableIndexSet>& indexSetToInsert);

  void observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object, const NSKeyValueChange& change,
                                                   const void* context) override;

 protected:
  const char* editableCollectionName() const override { return "non filtered collection"; }

 private:
  void stopObservingCollection();

  Ref<QWCollection> collection_;
  Ref<NSPredicate> predicate_;
};
