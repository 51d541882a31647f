// What follows other collections: it changes with them, and refuses edits of its own.
#pragma once
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"

class QWFollowingCollection : public QWArrayCollection {
  OBJECT(QWFollowingCollection, QWArrayCollection)
  // Refused. The base's own make the changes that it follows.
  void insertObjectsAtIndexes(const Array& objects, const IndexSet& indexes) override;
  void removeObjectsAtIndexes(const IndexSet& indexes) override;
  void removeAllObjects() override;
  void replaceObjectAtIndexByObject(int64_t index, const Object& object) override;

 protected:
  virtual const char* editableCollectionName() const { return "collections that it follows"; }

  // Who hears of an update may bring about another one, which then sees to everything.
  uint64_t updateCount_ = 0;

 private:
  void refuseEdit(const char* operation, std::source_location place = std::source_location::current()) const;
};
