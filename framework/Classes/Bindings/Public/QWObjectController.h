// What lies between a source of objects and a list on the screen: sections and rows one way, changes the other way.
#pragma once
#include "platform/Runtime/Values/NSIndexPath.h"
#include "platform/Runtime/Values/NSRange.h"

class QWObjectController;

// The list's side. A batch comes as its beginning, what was inserted or removed, and its end.
class QWObjectControllerDelegate {
 public:
  // False: it can't show everything anew, and is told of each change instead.
  virtual bool objectControllerReloadData(const Ref<QWObjectController>&) { return false; }
  virtual void objectControllerDidBeginUpdating(const Ref<QWObjectController>&) {}
  virtual void objectControllerDidEndUpdating(const Ref<QWObjectController>&) {}
  // Objects and paths are in the same order: after an insertion as they are now, for a removal as they were before.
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

  // The list asks for these when the user edits it or comes near its end.
  virtual void removeObjectAtIndexPath(const IndexPath&) {}
  virtual IndexPath targetIndexPathForMoveFromRowAtIndexPathToProposedIndexPath(const IndexPath& /*from*/,
                                                                                const IndexPath& proposed) const {
    return proposed;
  }
  virtual void moveObjectFromIndexPathToIndexPath(const IndexPath& /*from*/, const IndexPath& /*to*/) {}
  virtual void fetchRangeForSection(NSRange, int64_t /*section*/) {}

  // Whether the last row of each section stands for the collection itself: it counts the objects, or shows that more
  // are on their way.
  virtual bool appendSpinnerAsFooterCell() const { return false; }
  virtual void setAppendSpinnerAsFooterCell(bool) {}

  // Between the two, changes are only remembered; then the list is asked to reload.
  virtual void lock() {}
  virtual void unlock() {}

 protected:
  ~QWObjectController() = default;
};
