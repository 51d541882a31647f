#include "framework/Classes/UI/Public/Collection/QWCollectionViewGridLayout.h"

#include <algorithm>
#include <cmath>

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/UI/Public/Collection/QWCollectionViewMorphableLayout.h"
#include "platform/Runtime/Log.h"
#include "platform/UIKit/Lists/UICollectionView.h"

IMPLEMENT(QWCollectionViewGridLayout)

void QWCollectionViewGridLayout::dealloc() {
  clearBindingsContext(this);
  super::dealloc();
}

// ---- templates

static size_t countOf(const Array& list) { return list ? list->count() : 0; }

Array QWCollectionViewGridLayout::pages() const { return pages_; }
void QWCollectionViewGridLayout::setPages(Array pages) {
  changeAndRelayout("pages", [&] { pages_ = pages; });
  cells_.clear();
  for (size_t p = 0; p < countOf(pages); ++p) {
    auto rows = as<NSArray>(pages[p]);
    for (size_t r = 0; r < countOf(rows); ++r) {
      auto row = as<NSArray>(rows[r]);
      double leftFraction = 0;
      for (size_t c = 0; c < countOf(row); ++c) {
        auto number = as<NSNumber>(row[c]);
        double widthFraction = number ? number->floatValue() : 0;
        cells_.push_back({p, r, c, leftFraction, widthFraction, rows->count()});
        leftFraction += widthFraction;
      }
    }
  }
  if (cells_.empty()) logLine("a grid layout without cells in its pages shows no items");
}

uint64_t QWCollectionViewGridLayout::numberOfViewsInPage(uint64_t page) const {
  return uint64_t(std::count_if(cells_.begin(), cells_.end(), [&](auto& c) { return c.page == page; }));
}
uint64_t QWCollectionViewGridLayout::numberOfRowsInPage(uint64_t page) const {
  return page < countOf(pages_) ? countOf(as<NSArray>(pages_[page])) : 0;
}

// ---- positions in the grid

QWCollectionViewGridLayout::Position QWCollectionViewGridLayout::positionOfItem(const IndexPath& path) const {
  if (cells_.empty()) return {};
  auto item = path ? uint64_t(std::max<int64_t>(0, path->item())) : 0;
  auto& cell = cells_[item % cells_.size()];
  return {item / cells_.size() * pages_->count() + cell.page, &cell};
}
IndexPath QWCollectionViewGridLayout::gridIndexPathForViewAtIndexPath(const IndexPath& path) const {
  auto position = positionOfItem(path);
  return position.cell ? indexPathForGridPageRowCell(position.page, position.cell->row, position.cell->cell) : nullptr;
}
Array QWCollectionViewGridLayout::rowTemplatesOfPage(uint64_t page) const {
  return countOf(pages_) ? as<NSArray>(pages_[page % pages_->count()]) : nullptr;
}
Array QWCollectionViewGridLayout::rowForCellWithGridIndexPath(const IndexPath& path) const {
  auto rows = rowTemplatesOfPage(gridPage(path));
  return gridRow(path) < countOf(rows) ? as<NSArray>(rows[gridRow(path)]) : nullptr;
}
double QWCollectionViewGridLayout::percentOccupationForCellWithGridIndexPath(const IndexPath& path) const {
  auto row = rowForCellWithGridIndexPath(path);
  auto widthFraction = gridCell(path) < countOf(row) ? as<NSNumber>(row[gridCell(path)]) : nullptr;
  return widthFraction ? widthFraction->floatValue() : 0;
}
uint64_t QWCollectionViewGridLayout::numberOfRowsInPageForCellWithGridIndexPath(const IndexPath& path) const {
  return countOf(rowTemplatesOfPage(gridPage(path)));
}
uint64_t QWCollectionViewGridLayout::requieredNumberOfPages() const {
  auto view = collectionView();
  auto items = view ? view->numberOfItemsInSection(0) : 0;
  if (!items || cells_.empty()) return 0;
  return positionOfItem(NSIndexPath::indexPathForRowInSection(items - 1, 0)).page + 1;
}

// ---- frames and offsets

CGRect QWCollectionViewGridLayout::frameForViewAtIndexPath(const IndexPath& path) const {
  auto [page, cell] = positionOfItem(path);
  if (!cell || orientation_ < 0 || orientation_ > 1) return {};
  auto size = visibleRect().size;
  auto width = size.width - CGFloat(horizontalSpace_),
       rowHeight = (size.height - CGFloat(verticalSpace_)) / CGFloat(cell->rows);
  auto origin = offsetOfPage(int64_t(page));
  return CGRectIntegral(
      {{origin.x + 2 * CGFloat(horizontalSpace_ / 2) + width * cell->leftFraction,
        origin.y + 2 * CGFloat(verticalSpace_ / 2) + rowHeight * CGFloat(cell->row)},
       {width * cell->widthFraction - CGFloat(horizontalSpace_), rowHeight - CGFloat(verticalSpace_)}});
}
CGPoint QWCollectionViewGridLayout::offsetOfPage(int64_t page) const {
  auto size = visibleRect().size;
  if (orientation_ == 0) return {0, CGFloat(page) * size.height};
  if (orientation_ == 1) return {CGFloat(page) * size.width, 0};
  return {};
}
CGSize QWCollectionViewGridLayout::collectionViewContentSize() const {
  auto size = visibleRect().size;
  auto pages = CGFloat(requieredNumberOfPages());
  if (orientation_ == 0) return {size.width, pages * size.height};
  if (orientation_ == 1) return {pages * size.width, size.height};
  return {};
}
CGPoint QWCollectionViewGridLayout::contentOffsetForViewAtIndexPath(const IndexPath& path) const {
  return offsetOfPage(int64_t(positionOfItem(path).page));
}

IndexPath QWCollectionViewGridLayout::indexPathForViewAtPoint(CGPoint point) const {
  for (auto& path : indexPaths()) {
    auto frame = frameForViewAtIndexPath(path);
    frame.origin.x -= CGFloat(horizontalSpace_ / 2);
    frame.origin.y -= CGFloat(verticalSpace_ / 2);
    frame.size.width += CGFloat(horizontalSpace_);
    frame.size.height += CGFloat(verticalSpace_);
    if (CGRectContainsPoint(frame, point)) return path;
  }
  return {};
}
IndexPath QWCollectionViewGridLayout::indexPathForViewOfInterest() const {
  auto corner = visibleRect().origin;
  return indexPathForViewNearPoint({corner.x + CGFloat(horizontalSpace_ / 2), corner.y + CGFloat(verticalSpace_ / 2)});
}

// ---- pages

// Returns the page at the content offset. The item of interest isn't used, because it may belong to the previous page.
int64_t QWCollectionViewGridLayout::visiblePage() const {
  auto visible = visibleRect();
  auto pages = int64_t(requieredNumberOfPages());
  auto position = orientation_ == 0   ? visible.origin.y / visible.size.height
                  : orientation_ == 1 ? visible.origin.x / visible.size.width
                                      : 0;
  return pages && std::isfinite(position) ? std::clamp<int64_t>(int64_t(std::floor(position)), 0, pages - 1) : 0;
}
CGPoint QWCollectionViewGridLayout::targetContentOffsetForProposedContentOffsetWithScrollingVelocity(CGPoint proposed,
                                                                                                     CGPoint velocity) {
  constexpr CGFloat flickVelocity = 0.5;
  if (!pagingEnabled() || orientation_ < 0 || orientation_ > 1) return proposed;
  bool isFlick = (orientation_ == 0 ? velocity.y : velocity.x) >= flickVelocity;
  auto last = std::max<int64_t>(0, int64_t(requieredNumberOfPages()) - 1);
  return offsetOfPage(std::min(visiblePage() + isFlick, last));
}

// ---- properties that change all frames

void QWCollectionViewGridLayout::changeAndRelayout(const char* key, FunctionRef<void()> changeValue) {
  change(key, changeValue);
  discardFrames();
  invalidateLayout();
}
int64_t QWCollectionViewGridLayout::horizontalSpace() const { return horizontalSpace_; }
void QWCollectionViewGridLayout::setHorizontalSpace(int64_t space) {
  changeAndRelayout("horizontalSpace", [&] { horizontalSpace_ = space; });
}
int64_t QWCollectionViewGridLayout::verticalSpace() const { return verticalSpace_; }
void QWCollectionViewGridLayout::setVerticalSpace(int64_t space) {
  changeAndRelayout("verticalSpace", [&] { verticalSpace_ = space; });
}

int64_t QWCollectionViewGridLayout::orientation() const { return orientation_; }
// Keeps the current page visible by scrolling to its new position.
void QWCollectionViewGridLayout::setOrientation(int64_t orientation) {
  auto page = visiblePage();
  changeAndRelayout("orientation", [&] { orientation_ = orientation; });
  auto view = collectionView();
  auto parent = as<QWCollectionViewMorphableLayout>(parentCollectionViewLayout());
  if (!view || (parent && parent->currentLayout().get() != this)) return;  // the parent currently shows another layout
  view->layoutSubviews();
  view->setContentOffset(offsetOfPage(page));
}
