// Arranges items on pages that are as large as the view. Each page is divided into rows, and each row into cells.
// `pages` contains the templates that the pages use in turn. A template is an array of rows, and a row is an array of
// cell widths, as fractions of the page's width:
//
//   grid->setPages(arrayOf(arrayOf(arrayOf(0.5, 0.5)), arrayOf(arrayOf(1.0), arrayOf(0.5, 0.5))));
//
// An item's position depends only on its index in its section, so the items of a second section would cover those of
// the first.
#pragma once
#include "framework/Classes/UI/Public/Collection/NSIndexPath+QWCollectionViewGridLayout.h"
#include "framework/Classes/UI/Public/Collection/QWCollectionViewLayout.h"
#include "platform/Runtime/Values/Values.h"

class QWCollectionViewGridLayout : public QWCollectionViewLayout {
  OBJECT(QWCollectionViewGridLayout, QWCollectionViewLayout)
  void dealloc() override;

  ACCESSORS(Array, pages, setPages)
  ACCESSORS(int64_t, horizontalSpace, setHorizontalSpace)  // between the cells, and at the edges of the page
  ACCESSORS(int64_t, verticalSpace, setVerticalSpace)
  ACCESSORS(int64_t, orientation, setOrientation)  // 0: pages below each other, 1: pages side by side
  PROPERTY(bool, pagingEnabled, setPagingEnabled)  // a drag ends at the start of a page
  // Free for use by the code that owns the layout. The layout itself ignores it.
  PROPERTY(CGPoint, contentOffsetToReachAfterBoundsChange, setContentOffsetToReachAfterBoundsChange)

  // ---- templates

  uint64_t numberOfViewsInPage(uint64_t page) const;
  uint64_t numberOfRowsInPage(uint64_t page) const;
  uint64_t numberOfViewInAllPages() const { return cells_.size(); }

  // ---- positions in the grid, as index paths with page, row and cell

  IndexPath gridIndexPathForViewAtIndexPath(const IndexPath& path) const;
  Array rowForCellWithGridIndexPath(const IndexPath& path) const;
  double percentOccupationForCellWithGridIndexPath(const IndexPath& path) const;
  uint64_t numberOfRowsInPageForCellWithGridIndexPath(const IndexPath& path) const;
  uint64_t requieredNumberOfPages() const;

  CGRect frameForViewAtIndexPath(const IndexPath& path) const override;
  CGSize collectionViewContentSize() const override;
  CGPoint contentOffsetForViewAtIndexPath(const IndexPath& path) const override;
  // The space around a cell counts as part of the cell.
  IndexPath indexPathForViewAtPoint(CGPoint point) const override;
  IndexPath indexPathForViewOfInterest() const override;  // the item in the top left corner of the view
  CGPoint targetContentOffsetForProposedContentOffsetWithScrollingVelocity(CGPoint proposed, CGPoint velocity) override;

 private:
  struct Cell {
    size_t page, row, cell;
    double leftFraction, widthFraction;  // fractions of the page's width
    size_t rows;                         // the number of rows on the cell's page
  };
  struct Position {
    uint64_t page = 0;
    const Cell* cell = nullptr;  // null if there are no templates
  };
  Position positionOfItem(const IndexPath& path) const;
  Array rowTemplatesOfPage(uint64_t page) const;
  CGPoint offsetOfPage(int64_t page) const;
  int64_t visiblePage() const;
  void changeAndRelayout(const char* key, FunctionRef<void()> changeValue);

  Array pages_;
  std::vector<Cell> cells_;  // the cells of all templates, in order
  int64_t horizontalSpace_ = 0, verticalSpace_ = 0, orientation_ = 0;
};
