// Fills line after line with items, as a text with words.
#pragma once
#include <map>

#include "platform/UIKit/Lists/ListPlace.h"
#include "platform/UIKit/Lists/UICollectionViewLayout.h"

enum UICollectionViewScrollDirection : int64_t {
  UICollectionViewScrollDirectionVertical,
  UICollectionViewScrollDirectionHorizontal  // the lines are columns
};

class UICollectionViewFlowLayout : public UICollectionViewLayout {
  OBJECT(UICollectionViewFlowLayout, UICollectionViewLayout)
  UICollectionViewFlowLayout();
  // Where the delegate says nothing else.
  PROPERTY(CGSize, itemSize, setItemSize)
  PROPERTY(CGFloat, minimumLineSpacing, setMinimumLineSpacing)
  PROPERTY(CGFloat, minimumInteritemSpacing, setMinimumInteritemSpacing)
  PROPERTY(UIEdgeInsets, sectionInset, setSectionInset)
  PROPERTY(UICollectionViewScrollDirection, scrollDirection, setScrollDirection)

  void prepareLayout() override;
  CGSize collectionViewContentSize() const override { return size_; }
  Array layoutAttributesForElementsInRect(CGRect rect) override;
  LayoutAttributes layoutAttributesForItemAtIndexPath(const IndexPath& path) override;

 protected:
  template <int rules, class T, class V>
  void write(T& slot, V value, const char* key) {
    NSObject::write<rules>(slot, std::move(value), key);
    invalidateLayout();
  }

 private:
  struct Line {
    CGFloat begin, end;      // along the way of scrolling
    size_t firstItem, last;  // the last one isn't in it
  };
  struct Section {
    UIEdgeInsets insets;
    CGFloat betweenLines, betweenItems;
  };
  bool scrollsHorizontally() const { return scrollDirection_ == UICollectionViewScrollDirectionHorizontal; }
  CGFloat addLines(int64_t section, const Section& spaces, CGFloat at);
  void positionItems(Line& line, const Section& spaces, bool isLast);

  std::vector<Line> lines_;
  std::vector<LayoutAttributes> items_;
  std::vector<size_t> firstItems_;  // where the items of each begin
  CGSize size_;
  CGFloat lineLength_ = 0, itemGap_ = 0;  // of the view across; between the items of the line before
};
