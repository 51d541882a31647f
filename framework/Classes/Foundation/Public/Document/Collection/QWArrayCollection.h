// A collection with a list of its own.
//
//   auto films = make<QWArrayCollection>();
//   films->addObject(film);
#pragma once
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayProxyCollection.h"
#include "platform/Foundation/Archives/NSCoder.h"

class QWArrayCollection : public QWArrayProxyCollection, public NSCoding {
  OBJECT(QWArrayCollection, QWArrayProxyCollection)
  ACCESSORS(Array, collectionObjects, setCollectionObjects)  // kept as a list that can be edited

  int64_t count() const override { return property_ ? super::count() : int64_t(collectionObjects_->count()); }
  void insertObjectAtIndex(const Object& object, int64_t index) override;
  void setObjects(const Array& objects);  // nobody is told

  void insertCollectionObjectsAtIndexes(const Array& objects, const IndexSet& indexes);
  OPERATION("insertCollectionObjects:atIndexes:", insertCollectionObjectsAtIndexes)
  void removeCollectionObjectsAtIndexes(const IndexSet& indexes);
  OPERATION("removeCollectionObjectsAtIndexes:", removeCollectionObjectsAtIndexes)

  Ref<QWProperty> property() const override;  // leads to the own list, unless another one was given
  Object copy() const override;               // with a list of its own

  // Its objects alone.
  void encodeWithCoder(NSCoder& coder) override;
  bool initWithCoder(NSCoder& coder) override;

 protected:
  Array list() const override;
  void insertIntoList(const Array& objects, const IndexSet& indexes) override;
  void removeFromList(const IndexSet& indexes) override;
  void clearList() override;

 private:
  Ref<NSMutableArray> collectionObjects_ = make<NSMutableArray>();
};
