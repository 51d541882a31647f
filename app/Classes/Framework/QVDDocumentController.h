// Provides the objects of one of the document's lists as the rows of a table. If the list has a feed source, which
// fetches more objects, the source is the last row.
#pragma once
#include "app/Classes/Framework/QVDObjectController.h"
#include "app/Classes/Framework/QVDPersistentDocument.h"

class QVDDocumentController : public NSObject, public QVDObjectController {
  OBJECT(QVDDocumentController, NSObject)
  void init() override { init(nullptr, nullptr); }
  void init(const Ref<QVDDocumentProtocol>& document, const String& key);
  void dealloc() override;

  PROPERTY(Weak<QVDDocumentProtocol>, document, setDocument)
  PROPERTY(String, key, setKey)
  PROPERTY(Weak<QVDObjectControllerDelegate>, delegate, setDelegate)
  PROPERTY(bool, animateFirstInsertion, setAnimateFirstInsertion)  // false: the table reloads for the first page

  // The controller observes the list only while the table is visible.
  void viewWillAppear() override;
  void viewWillDisappear() override;

  int64_t numberOfSections() const override { return 1; }
  int64_t numberOfObjectsForSection(int64_t section) const override;
  Object objectAtIndexPath(const IndexPath& path) const override;
  void removeObjectAtIndexPath(const IndexPath& path) override;
  IndexPath targetIndexPathForMoveFromRowAtIndexPathToProposedIndexPath(const IndexPath&,
                                                                        const IndexPath& proposed) const override;
  void moveObjectFromIndexPathToIndexPath(const IndexPath& from, const IndexPath& to) override;
  void fetchRangeForSection(NSRange range, int64_t section) override;

  virtual IndexPath indexPathForDocumentObjectAtIndex(int64_t index) const;  // for subclasses with more sections
  void observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object, const NSKeyValueChange& change,
                                                   const void* context) override;

 private:
  using Notice = void (QVDObjectControllerDelegate::*)(QVDObjectControllerDelegate::Controller, const Object&,
                                                       const IndexPath&);
  void notifyDelegateForEach(Notice notice, const IndexSet& indexes, const Array& objects);
  void setObservingList(bool observing);
  bool isObservingList_ = false;
};
