// A collection that stores its objects in its own array.
//
//   auto films = make<QWArrayCollection>();
//   films->addObject(film);
#pragma once
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayProxyCollection.h"
#include "platform/Foundation/Archives/NSCoder.h"

class QWArrayCollection : public QWArrayProxyCollection, public NSCoding {
  OBJECT(QWArrayCollection, QWArrayProxyCollection)
  ACCESSORS(Array, collectionObjects, setCollectionObjects)  // always stored as a mutable array

  int64_t count() const override { return property_ ? super::count() : int64_t(collectionObjects_->count()); }
  void insertObjectAtIndex(const Object& object, int64_t index) override;
  void setObjects(const Array& objects);  // doesn't notify observers

  void insertCollectionObjectsAtIndexes(const Array& objects, const IndexSet& indexes);
  OPERATION("insertCollectionObjects:atIndexes:", insertCollectionObjectsAtIndexes)
  void removeCollectionObjectsAtIndexes(const IndexSet& indexes);
  OPERATION("removeCollectionObjectsAtIndexes:", removeCollectionObjectsAtIndexes)

  Ref<QWProperty> property() const override;  // refers to the collection's own array, unless another property was set
  Object copy() const override;               // the copy has its own array

  // Archives the objects only, without the other properties.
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
