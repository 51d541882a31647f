// The objects of several collections, one collection after the other. It follows them, and is changed only through
// them.
#pragma once
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"

class QWAggregateCollection : public QWArrayCollection {
  OBJECT(QWAggregateCollection, QWArrayCollection)
  ACCESSORS(Array, collections, setCollections)

  void init() override { super::init(); }
  void init(const Array& collections);
  void dealloc() override;

  void updateArray();                      // rebuilds all of it
  bool allCollections_isFetching() const;  // whether any of them does
  int64_t indexOffsetForCollection(const Ref<QWCollection>& collection) const;

  void fetchRange(NSRange range) override;
  void cancelFetch() override;

  // Refused.
  void insertObjectsAtIndexes(const Array& objects, const IndexSet& indexes) override;
  void removeObjectsAtIndexes(const IndexSet& indexes) override;
  void removeAllObjects() override;
  void replaceObjectAtIndexByObject(int64_t index, const Object& object) override;

  void observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object, const NSKeyValueChange& change,
                                                   const void* context) override;

 private:
  struct Member {
    Ref<QWCollection> collection;
    int64_t shown;  // how many of its objects are in this list
  };
  static constexpr int64_t notShown = -1;  // while the list is rebuilt: no change can be followed then
  void leaveCollections();
  void follow(const Object& collection, const NSKeyValueChange& change);
  Array joined() const;
  void countShown();

  Array collections_ = make<NSArray>();
  std::vector<Member> members_;
  uint64_t updates_ = 0;
};
