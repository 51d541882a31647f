// The objects of another collection that a predicate lets through, in their order there. It follows that collection,
// and is changed only through it.
#pragma once
#include "framework/Classes/Foundation/Public/Document/Collection/QWFollowingCollection.h"

class QWFilteredCollection : public QWFollowingCollection {
  OBJECT(QWFilteredCollection, QWFollowingCollection)
  ACCESSORS(Ref<QWCollection>, collection, setCollection)
  ACCESSORS(Ref<NSPredicate>, predicate, setPredicate)  // none lets everything through

  void init(const Ref<QWCollection>& collection, const Ref<NSPredicate>& predicate);
  void dealloc() override;

  void fetchRange(NSRange range) override;
  void cancelFetch() override;

  enum UpdateType { FullRebuild, InsertionDiff, RemovalDiff };
  void updateFilteredArray(UpdateType type);
  // What to remove from the first list, and then to insert, to make it the second one. False: more has changed than an
  // update of that type can follow.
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
