/*
 * Breaks the items of each section into lines and answers questions about their positions from the
 * stored result. `prepareLayout` collects sizes and spacings from the delegate or the layout's own
 * properties, `addLines` forms the lines, and `positionItems` gives each item its origin. Lengths
 * are measured along and across the scroll direction, so the same steps serve both directions. The
 * lookups at the end only read what the last `prepareLayout` stored.
 */
#include "platform/UIKit/Lists/UICollectionViewFlowLayout.h"

#include <algorithm>

#include "platform/Runtime/Values/NSArray.h"
#include "platform/UIKit/Lists/UICollectionView.h"

IMPLEMENT(UICollectionViewFlowLayout)

using Flow = UICollectionViewDelegateFlowLayout;
static Ref<UICollectionViewFlowLayout> flowLayout(const Ref<UICollectionViewLayout>& layout) {
  return as<UICollectionViewFlowLayout>(layout);
}
CGSize Flow::collectionViewLayoutSizeForItemAtIndexPath(CollectionView, Layout layout, const IndexPath&) {
  return flowLayout(layout)->itemSize();
}
UIEdgeInsets Flow::collectionViewLayoutInsetForSectionAtIndex(CollectionView, Layout layout, int64_t) {
  return flowLayout(layout)->sectionInset();
}
CGFloat Flow::collectionViewLayoutMinimumLineSpacingForSectionAtIndex(CollectionView, Layout layout, int64_t) {
  return flowLayout(layout)->minimumLineSpacing();
}
CGFloat Flow::collectionViewLayoutMinimumInteritemSpacingForSectionAtIndex(CollectionView, Layout layout, int64_t) {
  return flowLayout(layout)->minimumInteritemSpacing();
}

UICollectionViewFlowLayout::UICollectionViewFlowLayout() {
  itemSize_ = {50, 50};
  minimumLineSpacing_ = minimumInteritemSpacing_ = 10;
}

// Return the length of `size` in the scroll direction and across it.
static CGFloat lengthAlong(CGSize size, bool isHorizontal) { return isHorizontal ? size.width : size.height; }
static CGFloat lengthAcross(CGSize size, bool isHorizontal) { return isHorizontal ? size.height : size.width; }

void UICollectionViewFlowLayout::prepareLayout() {
  // Cleared before the check for a view, so that a layout without one has no items and no size.
  lines_.clear();
  items_.clear();
  firstItems_.clear();
  size_ = {};
  auto view = collectionView();
  if (!view) return;
  auto delegate = as<Flow>(Object(view->delegate()));
  bool isHorizontal = scrollsHorizontally();
  lineLength_ = lengthAcross(view->bounds().size, isHorizontal);
  CGFloat position = 0;
  for (int64_t s = 0; s < view->numberOfSections(); ++s) {
    Section spacing{sectionInset_, minimumLineSpacing_, minimumInteritemSpacing_};
    CGSize header, footer;
    if (delegate) {
      spacing = {delegate->collectionViewLayoutInsetForSectionAtIndex(view, this, s),
                 delegate->collectionViewLayoutMinimumLineSpacingForSectionAtIndex(view, this, s),
                 delegate->collectionViewLayoutMinimumInteritemSpacingForSectionAtIndex(view, this, s)};
      header = delegate->collectionViewLayoutReferenceSizeForHeaderInSection(view, this, s);
      footer = delegate->collectionViewLayoutReferenceSizeForFooterInSection(view, this, s);
    }
    // An empty section gets the same entry as the one after it. Sections with 2, 0 and 3 items
    // give 0, 2 and 2.
    firstItems_.push_back(items_.size());
    for (int64_t i = 0; i < view->numberOfItemsInSection(s); ++i) {
      auto path = ItemIndex{s, i}.path();
      auto size = delegate ? delegate->collectionViewLayoutSizeForItemAtIndexPath(view, this, path) : itemSize_;
      items_.push_back(UICollectionViewLayoutAttributes::layoutAttributesForCellWithIndexPath(path));
      // Only the size is known yet. `addLines` needs it to form the lines, and the origin follows
      // in `positionItems`.
      items_.back()->setFrame({{}, size});
    }
    // With a header of 20 and an inset of 10, the first line of the first section starts at 30.
    position += lengthAlong(header, isHorizontal) + (isHorizontal ? spacing.insets.left : spacing.insets.top);
    position = addLines(s, spacing, position);
    position += lengthAlong(footer, isHorizontal) + (isHorizontal ? spacing.insets.right : spacing.insets.bottom);
  }
  size_ = isHorizontal ? CGSize{position, lineLength_} : CGSize{lineLength_, position};
}

// Breaks the items of a section into lines, starting at `position`. Returns where the last line ends.
CGFloat UICollectionViewFlowLayout::addLines(int64_t section, const Section& spacing, CGFloat position) {
  bool isHorizontal = scrollsHorizontally();
  CGFloat availableLength = lineLength_ - (isHorizontal ? spacing.insets.top + spacing.insets.bottom
                                                        : spacing.insets.left + spacing.insets.right);
  // A section with a single line has no earlier gap to keep, so it starts with the minimum.
  itemGap_ = spacing.minimumItemGap;
  // Runs to the end of `items_`, not of the section. It therefore has to be called before the
  // items of the next section are added.
  for (size_t item = firstItems_[size_t(section)]; item < items_.size();) {
    Line line{position, position, item, item};
    for (CGFloat width = 0; item < items_.size(); ++item) {
      auto size = items_[item]->frame().size;
      width += lengthAcross(size, isHorizontal) + (item > line.firstItem ? spacing.minimumItemGap : 0);
      // With 300 available, a gap of 10 and items of 90, the widths add up to 90, 190, 290 and
      // 390, so the fourth item starts a new line. The first item is accepted at any width;
      // otherwise the outer loop would never advance.
      if (width > availableLength && item > line.firstItem) break;
      line.end = std::max(line.end, position + lengthAlong(size, isHorizontal));
    }
    line.endItem = item;
    positionItems(line, spacing, item == items_.size());
    lines_.push_back(line);
    // The line gap only separates lines, so none is added after the last one.
    position = line.end + (item < items_.size() ? spacing.lineGap : 0);
  }
  return position;
}

// Distributes the items of a line over its full length. The last line of a section keeps the gap of the line before, so
// that its items line up with those above. An item is centered if there is no room for a second one beside it.
void UICollectionViewFlowLayout::positionItems(Line& line, const Section& spacing, bool isLast) {
  bool isHorizontal = scrollsHorizontally();
  CGFloat begin = isHorizontal ? spacing.insets.top : spacing.insets.left,
          end = lineLength_ - (isHorizontal ? spacing.insets.bottom : spacing.insets.right);
  CGFloat unusedLength = end - begin;
  for (auto i = line.firstItem; i < line.endItem; ++i)
    unusedLength -= lengthAcross(items_[i]->frame().size, isHorizontal);
  auto gaps = CGFloat(line.endItem - line.firstItem) - 1;
  // With 300 available, a single item of 200 leaves 100, too little for another 200 and the gap,
  // so it moves in by 50. A single item of 90 leaves 210 and stays at the start. An item longer
  // than the line isn't moved to a negative position.
  bool isAlone = gaps == 0 && unusedLength < lengthAcross(items_[line.firstItem]->frame().size, isHorizontal) +
                                                 spacing.minimumItemGap;
  if (isAlone) begin += std::max(0.0, unusedLength / 2);
  // Three items of 90 in a length of 300 leave 30, which makes two gaps of 15. A last line with
  // two such items keeps 15 instead of spreading them by 120. If its items are longer than those
  // above, the smaller value keeps them within the line.
  if (gaps > 0) itemGap_ = isLast ? std::min(itemGap_, unusedLength / gaps) : unusedLength / gaps;
  for (auto i = line.firstItem; i < line.endItem; ++i) {
    auto size = items_[i]->frame().size;
    // Centers the item between the line's edges. In a line from 100 to 150, an item of 30 starts
    // at 110.
    CGFloat middle = (line.start + line.end - lengthAlong(size, isHorizontal)) / 2;
    items_[i]->setFrame({isHorizontal ? CGPoint{middle, begin} : CGPoint{begin, middle}, size});
    begin += lengthAcross(size, isHorizontal) + itemGap_;
  }
}

Array UICollectionViewFlowLayout::layoutAttributesForElementsInRect(CGRect rect) {
  bool isHorizontal = scrollsHorizontally();
  CGFloat from = isHorizontal ? CGRectGetMinX(rect) : CGRectGetMinY(rect),
          to = isHorizontal ? CGRectGetMaxX(rect) : CGRectGetMaxY(rect);
  std::vector<Object> found;
  // Lines follow each other in the scroll direction, so a binary search finds the first one that
  // ends after `from`. A line that only touches the edge is left out.
  auto line = std::partition_point(lines_.begin(), lines_.end(), [&](auto& l) { return l.end <= from; });
  for (; line != lines_.end() && line->start < to; ++line)
    found.insert(found.end(), items_.begin() + long(line->firstItem), items_.begin() + long(line->endItem));
  return make<NSArray>(std::move(found));
}
LayoutAttributes UICollectionViewFlowLayout::layoutAttributesForItemAtIndexPath(const IndexPath& path) {
  auto index = ItemIndex::of(path);
  if (!index || size_t(index.section) >= firstItems_.size()) return {};
  // With 2 items in section 0, item 1 of section 1 is at 2 + 1 = 3.
  auto item = firstItems_[size_t(index.section)] + size_t(index.item);
  return item < items_.size() ? items_[item] : nullptr;
}
