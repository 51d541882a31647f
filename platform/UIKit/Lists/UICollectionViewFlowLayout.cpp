#include "platform/UIKit/Lists/UICollectionViewFlowLayout.h"

#include <algorithm>

#include "platform/Runtime/Values/NSArray.h"
#include "platform/UIKit/Lists/UICollectionView.h"

IMPLEMENT(UICollectionViewFlowLayout)

using Flow = UICollectionViewDelegateFlowLayout;
static Ref<UICollectionViewFlowLayout> own(const Ref<UICollectionViewLayout>& layout) {
  return as<UICollectionViewFlowLayout>(layout);
}
CGSize Flow::collectionViewLayoutSizeForItemAtIndexPath(CollectionView, Layout layout, const IndexPath&) {
  return own(layout)->itemSize();
}
UIEdgeInsets Flow::collectionViewLayoutInsetForSectionAtIndex(CollectionView, Layout layout, int64_t) {
  return own(layout)->sectionInset();
}
CGFloat Flow::collectionViewLayoutMinimumLineSpacingForSectionAtIndex(CollectionView, Layout layout, int64_t) {
  return own(layout)->minimumLineSpacing();
}
CGFloat Flow::collectionViewLayoutMinimumInteritemSpacingForSectionAtIndex(CollectionView, Layout layout, int64_t) {
  return own(layout)->minimumInteritemSpacing();
}

UICollectionViewFlowLayout::UICollectionViewFlowLayout() {
  itemSize_ = {50, 50};
  minimumLineSpacing_ = minimumInteritemSpacing_ = 10;
}

// Everything is reckoned along the way of scrolling and across it.
static CGFloat along(CGSize size, bool isHorizontal) { return isHorizontal ? size.width : size.height; }
static CGFloat across(CGSize size, bool isHorizontal) { return isHorizontal ? size.height : size.width; }

void UICollectionViewFlowLayout::prepareLayout() {
  lines_.clear();
  items_.clear();
  firstItems_.clear();
  size_ = {};
  auto view = collectionView();
  if (!view) return;
  auto told = as<Flow>(Object(view->delegate()));
  bool h = scrollsHorizontally();
  lineLength_ = across(view->bounds().size, h);
  CGFloat at = 0;
  for (int64_t s = 0; s < view->numberOfSections(); ++s) {
    Section spaces{sectionInset_, minimumLineSpacing_, minimumInteritemSpacing_};
    CGSize header, footer;
    if (told) {
      spaces = {told->collectionViewLayoutInsetForSectionAtIndex(view, this, s),
                told->collectionViewLayoutMinimumLineSpacingForSectionAtIndex(view, this, s),
                told->collectionViewLayoutMinimumInteritemSpacingForSectionAtIndex(view, this, s)};
      header = told->collectionViewLayoutReferenceSizeForHeaderInSection(view, this, s);
      footer = told->collectionViewLayoutReferenceSizeForFooterInSection(view, this, s);
    }
    firstItems_.push_back(items_.size());
    for (int64_t i = 0; i < view->numberOfItemsInSection(s); ++i) {
      auto path = ListPlace{s, i}.path();
      auto size = told ? told->collectionViewLayoutSizeForItemAtIndexPath(view, this, path) : itemSize_;
      items_.push_back(UICollectionViewLayoutAttributes::layoutAttributesForCellWithIndexPath(path));
      items_.back()->setFrame({{}, size});
    }
    at += along(header, h) + (h ? spaces.insets.left : spaces.insets.top);
    at = addLines(s, spaces, at);
    at += along(footer, h) + (h ? spaces.insets.right : spaces.insets.bottom);
  }
  size_ = h ? CGSize{at, lineLength_} : CGSize{lineLength_, at};
}

// Breaks the items of a section into lines. Answers where the last one ends.
CGFloat UICollectionViewFlowLayout::addLines(int64_t section, const Section& spaces, CGFloat at) {
  bool h = scrollsHorizontally();
  CGFloat room =
      lineLength_ - (h ? spaces.insets.top + spaces.insets.bottom : spaces.insets.left + spaces.insets.right);
  itemGap_ = spaces.betweenItems;
  for (size_t item = firstItems_[size_t(section)]; item < items_.size();) {
    Line line{at, at, item, item};
    for (CGFloat width = 0; item < items_.size(); ++item) {
      auto size = items_[item]->frame().size;
      width += across(size, h) + (item > line.firstItem ? spaces.betweenItems : 0);
      if (width > room && item > line.firstItem) break;
      line.end = std::max(line.end, at + along(size, h));
    }
    line.last = item;
    positionItems(line, spaces, item == items_.size());
    lines_.push_back(line);
    at = line.end + (item < items_.size() ? spaces.betweenLines : 0);
  }
  return at;
}

// The items of a line spread over its whole length; those of a last one stand below the ones before.
void UICollectionViewFlowLayout::positionItems(Line& line, const Section& spaces, bool isLast) {
  bool h = scrollsHorizontally();
  CGFloat begin = h ? spaces.insets.top : spaces.insets.left,
          end = lineLength_ - (h ? spaces.insets.bottom : spaces.insets.right);
  CGFloat spare = end - begin;
  for (auto i = line.firstItem; i < line.last; ++i) spare -= across(items_[i]->frame().size, h);
  auto gaps = CGFloat(line.last - line.firstItem) - 1;
  bool isAlone = gaps == 0 && spare < across(items_[line.firstItem]->frame().size, h) + spaces.betweenItems;
  if (isAlone) begin += std::max(0.0, spare / 2);
  if (gaps > 0) itemGap_ = isLast ? std::min(itemGap_, spare / gaps) : spare / gaps;
  for (auto i = line.firstItem; i < line.last; ++i) {
    auto size = items_[i]->frame().size;
    CGFloat middle = (line.begin + line.end - along(size, h)) / 2;
    items_[i]->setFrame({h ? CGPoint{middle, begin} : CGPoint{begin, middle}, size});
    begin += across(size, h) + itemGap_;
  }
}

Array UICollectionViewFlowLayout::layoutAttributesForElementsInRect(CGRect rect) {
  bool h = scrollsHorizontally();
  CGFloat from = h ? CGRectGetMinX(rect) : CGRectGetMinY(rect), to = h ? CGRectGetMaxX(rect) : CGRectGetMaxY(rect);
  std::vector<Object> found;
  auto line = std::partition_point(lines_.begin(), lines_.end(), [&](auto& l) { return l.end <= from; });
  for (; line != lines_.end() && line->begin < to; ++line)
    found.insert(found.end(), items_.begin() + long(line->firstItem), items_.begin() + long(line->last));
  return make<NSArray>(std::move(found));
}
LayoutAttributes UICollectionViewFlowLayout::layoutAttributesForItemAtIndexPath(const IndexPath& path) {
  auto place = ListPlace::of(path);
  if (!place || size_t(place.section) >= firstItems_.size()) return {};
  auto item = firstItems_[size_t(place.section)] + size_t(place.item);
  return item < items_.size() ? items_[item] : nullptr;
}
