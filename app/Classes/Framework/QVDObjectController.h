// Provides the objects of a table and notifies the table of changes.
#pragma once
#include "platform/Runtime/Values/NSIndexPath.h"
#include "platform/Runtime/Values/NSRange.h"

class UIView;
class QVDObjectController;

class QVDObjectControllerDelegate {
 public:
  using Controller = const Ref<QVDObjectController>&;
  // Returns false if the delegate wants to be notified of each row instead.
  virtual bool objectControllerReloadData(Controller) { return false; }
  virtual void objectControllerDidBeginUpdating(Controller) {}
  virtual void objectControllerDidEndUpdating(Controller) {}
  virtual void objectControllerInsertObjectAtIndexPath(Controller, const Object&, const IndexPath&) {}  // new path
  virtual void objectControllerRemoveObjectAtIndexPath(Controller, const Object&, const IndexPath&) {}  // old path

 protected:
  ~QVDObjectControllerDelegate() = default;
};

class QVDObjectController {
 public:
  virtual void viewWillAppear() = 0;
  virtual void viewWillDisappear() = 0;
  virtual void setDelegate(Ref<QVDObjectControllerDelegate> delegate) = 0;

  virtual int64_t numberOfSections() const = 0;
  virtual int64_t numberOfObjectsForSection(int64_t section) const = 0;
  virtual Object objectAtIndexPath(const IndexPath& path) const = 0;
  virtual String headerTitleForSection(int64_t) const { return {}; }
  virtual Ref<UIView> headerViewForSection(int64_t) const { return {}; }

  virtual void removeObjectAtIndexPath(const IndexPath& path) = 0;
  virtual IndexPath targetIndexPathForMoveFromRowAtIndexPathToProposedIndexPath(const IndexPath& from,
                                                                                const IndexPath& proposed) const = 0;
  virtual void moveObjectFromIndexPathToIndexPath(const IndexPath& from, const IndexPath& to) = 0;
  virtual void fetchRangeForSection(NSRange range, int64_t section) = 0;

 protected:
  ~QVDObjectController() = default;
};
