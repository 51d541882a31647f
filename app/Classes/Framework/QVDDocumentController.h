// Shows one of the document's lists as the rows of a table. The list's source, which brings more, is the last row.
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
  PROPERTY(bool, animateFirstInsertion, setAnimateFirstInsertion)  // or the table shows the first page at once

  // It follows the list while the table shows.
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

  virtual IndexPath indexPathForDocumentObjectAtIndex(int64_t index) const;  // subclasses have other sections, too
  void observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object, const NSKeyValueChange& change,
                                                   const void* context) override;

 private:
  using Notice = void (QVDObjectControllerDelegate::*)(QVDObjectControllerDelegate::Controller, const Object&,
                                                       const IndexPath&);
  void notifyDelegateForEach(Notice notice, const IndexSet& indexes, const Array& objects);
  void setObserving(bool follows);
  bool isObserving_ = false;
};
