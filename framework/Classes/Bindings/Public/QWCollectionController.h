// Presents a collection as one section of rows. It observes the collection while it has a delegate.
#pragma once
#include <optional>

#include "framework/Classes/Bindings/Public/QWObjectController.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWCollection.h"
#include "framework/Classes/Foundation/Public/QWWeakRef.h"

class QWCollectionController : public NSObject, public QWObjectController {
  OBJECT(QWCollectionController, NSObject)
  PROPERTY(Ref<QWCollection>, collection, setCollection)  // doesn't change which collection is observed
  ACCESSORS(Ref<QWObjectControllerDelegate>, delegate, setDelegate)
  PROPERTY(Ref<QWWeakRef>, delegateRef, setDelegateRef)
  // If false, the first objects are reported as a reload.
  PROPERTY(bool, animateInsertionsOnReload, setAnimateInsertionsOnReload)
  // Adds a last row that stands for the collection itself.
  PROPERTY(bool, appendSpinnerAsFooterCell, setAppendSpinnerAsFooterCell)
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
  void cancelStartedFetch();  // leaves a fetch running that another list has started
  void lock() override;
  void unlock() override;

  // Reports a change of the collection to the delegate. For the main thread only.
  void update(const NSKeyValueChange& change);
  void observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object, const NSKeyValueChange& change,
                                                   const void* context) override;

 private:
  void cancelFetchIfStartedHere(const Ref<QWCollection>& collection);
  bool hasObjectLimit() const { return maximumNumberOfObjectsToDisplay() > 0; }
  int64_t numberOfShownObjects() const;

  Ref<QWCollection> observedCollection_;
  bool locked_ = false, changedWhileLocked_ = false;
  bool hasUnreportedChanges_ = false;  // the collection contains changes that haven't been reported yet
  int startedFetchNumber_ = -1;        // the number of the last fetch that this list has started
  std::optional<int> changesDuringMove_;
};
