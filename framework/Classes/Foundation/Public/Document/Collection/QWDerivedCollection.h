// The base class of collections whose content comes from other collections. They are updated when these collections
// change, and refuse direct edits.
#pragma once
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"

class QWDerivedCollection : public QWArrayCollection {
  OBJECT(QWDerivedCollection, QWArrayCollection)
  // Direct edits fail with an assertion. Subclasses update the content with the functions of QWArrayCollection.
  void insertObjectsAtIndexes(const Array& objects, const IndexSet& indexes) override;
  void removeObjectsAtIndexes(const IndexSet& indexes) override;
  void removeAllObjects() override;
  void replaceObjectAtIndexByObject(int64_t index, const Object& object) override;

 protected:
  virtual const char* editableCollectionName() const { return "source collections"; }

  // The number of updates. Observers that are notified during an update may cause another one, which makes the first
  // obsolete.
  uint64_t updateCount_ = 0;

 private:
  void refuseEdit(const char* operation, std::source_location place = std::source_location::current()) const;
};
