// Connects a source of objects with a list on the screen. It provides the objects as sections and rows, and reports
// their changes to the list, its delegate.
#pragma once
#include "platform/Runtime/Values/NSIndexPath.h"
#include "platform/Runtime/Values/NSRange.h"

class QWObjectController;

// Implemented by lists. A batch of changes starts with `objectControllerDidBeginUpdating` and ends with
// `objectControllerDidEndUpdating`.
class QWObjectControllerDelegate {
 public:
  // Returns false if the list can't reload all rows. Then each change is reported separately.
  virtual bool objectControllerReloadData(const Ref<QWObjectController>&) { return false; }
  virtual void objectControllerDidBeginUpdating(const Ref<QWObjectController>&) {}
  virtual void objectControllerDidEndUpdating(const Ref<QWObjectController>&) {}
  // `objects` and `indexPaths` have the same order. Index paths of inserted objects are those after the insertion, and
  // index paths of removed objects those before the removal.
  virtual void objectControllerInsertObjectsAtIndexPaths(const Ref<QWObjectController>&, const Array& /*objects*/,
                                                         const Array& /*indexPaths*/) {}
  virtual void objectControllerRemoveObjectsAtIndexPaths(const Ref<QWObjectController>&, const Array& /*objects*/,
                                                         const Array& /*indexPaths*/) {}
  virtual void objectControllerInsertSectionAtIndex(const Ref<QWObjectController>&, int64_t) {}
  virtual void objectControllerRemoveSectionAtIndex(const Ref<QWObjectController>&, int64_t) {}

 protected:
  ~QWObjectControllerDelegate() = default;
};

class QWObjectController {
 public:
  virtual void setDelegate(Ref<QWObjectControllerDelegate>) {}

  virtual uint64_t numberOfSections() const { return 0; }
  virtual uint64_t numberOfObjectsForSection(int64_t) const { return 0; }
  virtual Object objectAtIndexPath(const IndexPath&) const { return {}; }
  virtual Object headerTitleForSection(int64_t) const { return {}; }
  virtual Object headerViewForSection(int64_t) const { return {}; }
  virtual Object footerTitleForSection(int64_t) const { return {}; }
  virtual Object footerViewForSection(int64_t) const { return {}; }

  // The list calls these functions when the user edits it, and when it needs more objects.
  virtual void removeObjectAtIndexPath(const IndexPath&) {}
  virtual IndexPath targetIndexPathForMoveFromRowAtIndexPathToProposedIndexPath(const IndexPath& /*from*/,
                                                                                const IndexPath& proposed) const {
    return proposed;
  }
  virtual void moveObjectFromIndexPathToIndexPath(const IndexPath& /*from*/, const IndexPath& /*to*/) {}
  virtual void fetchRangeForSection(NSRange, int64_t /*section*/) {}

  // Whether the last row of each section stands for the collection itself. It shows the number of objects, or that more
  // are being loaded.
  virtual bool appendSpinnerAsFooterCell() const { return false; }
  virtual void setAppendSpinnerAsFooterCell(bool) {}

  // After `lock`, changes are no longer reported. If there were any, `unlock` makes the list reload.
  virtual void lock() {}
  virtual void unlock() {}

 protected:
  ~QWObjectController() = default;
};
