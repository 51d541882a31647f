// Contains the objects of several collections, one collection after the other. It is updated when they change, and
// can't be edited itself.
#pragma once
#include "framework/Classes/Foundation/Public/Document/Collection/QWDerivedCollection.h"

class QWAggregateCollection : public QWDerivedCollection {
  OBJECT(QWAggregateCollection, QWDerivedCollection)
  ACCESSORS(Array, collections, setCollections)

  void init() override { super::init(); }
  void init(const Array& collections);
  void dealloc() override;

  void updateArray();                      // rebuilds the whole list
  bool allCollections_isFetching() const;  // whether any of the collections is fetching
  int64_t indexOffsetForCollection(const Ref<QWCollection>& collection) const;

  void fetchRange(NSRange range) override;
  void cancelFetch() override;

  void observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object, const NSKeyValueChange& change,
                                                   const void* context) override;

 protected:
  const char* editableCollectionName() const override { return "non aggregated collections"; }

 private:
  struct Member {
    Ref<QWCollection> collection;
    int64_t shownCount;  // how many objects of `collection` are in this list
  };
  // `shownCount` while the list is rebuilt, so that changes of single collections aren't applied.
  static constexpr int64_t notShown = -1;
  void stopObservingMembers();
  void applyCollectionChange(const Object& collection, const NSKeyValueChange& change);
  Array joinedObjects() const;
  void updateMemberCounts();

  Array collections_ = make<NSArray>();
  std::vector<Member> members_;
};
