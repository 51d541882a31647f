// Shows a collection as one section of rows, for as long as there is a delegate to tell about its changes.
#pragma once
#include <optional>

#include "framework/Classes/Bindings/Public/QWObjectController.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWCollection.h"
#include "framework/Classes/Foundation/Public/QWWeakRef.h"

class QWCollectionController : public NSObject, public QWObjectController {
  OBJECT(QWCollectionController, NSObject)
  PROPERTY(Ref<QWCollection>, collection, setCollection)  // setting it leaves the observation where it is
  ACCESSORS(Ref<QWObjectControllerDelegate>, delegate, setDelegate)
  PROPERTY(Ref<QWWeakRef>, delegateRef, setDelegateRef)
  PROPERTY(bool, animateInsertionsOnReload, setAnimateInsertionsOnReload)  // no: the first objects come as a reload
  PROPERTY(bool, appendSpinnerAsFooterCell, setAppendSpinnerAsFooterCell)  // one more row, for the collection itself
  PROPERTY(int64_t, maximumNumberOfObjectsToDisplay, setMaximumNumberOfObjectsToDisplay)  // 0: all

  void init(const Ref<QWCollection>& collection);
  void dealloc() override;

  void start();
  void stop();
  OPERATION("stop", stop)

  uint64_t numberOfSections() const override { return 1; }
  uint64_t numberOfObjectsForSection(int64_t section) const override;
  Object objectAtIndexPath(const IndexPath& path) const override;
  IndexPath indexPathForDocumentObjectAtIndex(int64_t index) const;

  void removeObjectAtIndexPath(const IndexPath& path) override;
  void moveObjectFromIndexPathToIndexPath(const IndexPath& from, const IndexPath& to) override;
  void fetchRangeForSection(NSRange range, int64_t section) override;
  void cancelOwnFetch();  // another list may be waiting for what it has asked for itself
  void lock() override;
  void unlock() override;

  // On the main thread: tells the delegate of a change of the collection.
  void update(const NSKeyValueChange& change);
  void observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object, const NSKeyValueChange& change,
                                                   const void* context) override;

 private:
  void cancelFetchIfOwn(const Ref<QWCollection>& collection);
  bool hasObjectLimit() const { return maximumNumberOfObjectsToDisplay() > 0; }
  int64_t numberOfShownObjects() const;

  Ref<QWCollection> observedCollection_;
  bool locked_ = false, changedWhileLocked_ = false;
  bool isCollectionAhead_ = false;  // the collection, of the changes that have been told
  int ownFetchNumber_ = -1;         // that this list has asked for last
  std::optional<int> changesDuringMove_;
};
