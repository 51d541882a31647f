// Pages as large as the view, each cut into rows and these into cells, after templates that come in turn. A template is
// a list of rows, a row the parts of the width that its cells take:
//
//   grid->setPages(arrayOf(arrayOf(arrayOf(0.5, 0.5)), arrayOf(arrayOf(1.0), arrayOf(0.5, 0.5))));
//
// Items of every section take the same places.
#pragma once
#include "framework/Classes/UI/Public/Collection/NSIndexPath+QWCollectionViewGridLayout.h"
#include "framework/Classes/UI/Public/Collection/QWCollectionViewLayout.h"
#include "platform/Runtime/Values/Values.h"

class QWCollectionViewGridLayout : public QWCollectionViewLayout {
  OBJECT(QWCollectionViewGridLayout, QWCollectionViewLayout)
  void dealloc() override;

  ACCESSORS(Array, pages, setPages)
  ACCESSORS(int64_t, horizontalSpace, setHorizontalSpace)  // between the cells; half of it at the edges
  ACCESSORS(int64_t, verticalSpace, setVerticalSpace)
  ACCESSORS(int64_t, orientation, setOrientation)  // 0: pages one below the other, 1: side by side
  PROPERTY(bool, pagingEnabled, setPagingEnabled)  // scrolling ends at the begin of a page
  PROPERTY(CGPoint, contentOffsetToReachAfterBoundsChange, setContentOffsetToReachAfterBoundsChange)  // for its owner

  // ---- the templates

  uint64_t numberOfViewsInPage(uint64_t page) const;
  uint64_t numberOfRowsInPage(uint64_t page) const;
  uint64_t numberOfViewInAllPages() const { return cells_.size(); }

  // ---- places in the grid. Its pages take the templates in turn.

  IndexPath gridIndexPathForViewAtIndexPath(const IndexPath& path) const;
  Array rowForCellWithGridIndexPath(const IndexPath& path) const;
  double percentOccupationForCellWithGridIndexPath(const IndexPath& path) const;
  uint64_t numberOfRowsInPageForCellWithGridIndexPath(const IndexPath& path) const;
  uint64_t requieredNumberOfPages() const;

  CGRect frameForViewAtIndexPath(const IndexPath& path) const override;
  CGSize collectionViewContentSize() const override;
  CGPoint contentOffsetForViewAtIndexPath(const IndexPath& path) const override;
  IndexPath indexPathForViewAtPoint(CGPoint point) const override;  // the space around a cell belongs to it
  IndexPath indexPathForViewOfInterest() const override;            // at the corner of the view
  CGPoint targetContentOffsetForProposedContentOffsetWithScrollingVelocity(CGPoint proposed, CGPoint velocity) override;

 private:
  struct Cell {
    size_t page, row, cell;
    double before, part;  // of the width
    size_t rows;          // on its page
  };
  struct Position {
    uint64_t page = 0;
    const Cell* cell = nullptr;  // nothing without templates
  };
  Position positionOfItem(const IndexPath& path) const;
  Array templateOfPage(uint64_t page) const;
  CGPoint offsetOfPage(int64_t page) const;
  int64_t visiblePage() const;
  void changeAndRelayout(const char* key, Passing<void()> write);

  Array pages_;
  std::vector<Cell> cells_;  // of all templates
  int64_t horizontalSpace_ = 0, verticalSpace_ = 0, orientation_ = 0;
};
