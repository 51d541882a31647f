// Arranges items in lines, like the words of a text.
#pragma once
#include <map>

#include "platform/UIKit/Lists/ItemIndex.h"
#include "platform/UIKit/Lists/UICollectionViewLayout.h"

enum UICollectionViewScrollDirection : int64_t {
  UICollectionViewScrollDirectionVertical,
  UICollectionViewScrollDirectionHorizontal  // items are arranged in columns
};

class UICollectionViewFlowLayout : public UICollectionViewLayout {
  OBJECT(UICollectionViewFlowLayout, UICollectionViewLayout)
  UICollectionViewFlowLayout();
  // The size, the spacings and the inset apply unless the delegate returns other values.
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
    CGFloat start, end;         // in the scroll direction
    size_t firstItem, endItem;  // `endItem` is the one after the last
  };
  struct Section {
    UIEdgeInsets insets;
    CGFloat lineGap, minimumItemGap;
  };
  bool scrollsHorizontally() const { return scrollDirection_ == UICollectionViewScrollDirectionHorizontal; }
  CGFloat addLines(int64_t section, const Section& spacing, CGFloat position);
  void positionItems(Line& line, const Section& spacing, bool isLast);

  std::vector<Line> lines_;
  std::vector<LayoutAttributes> items_;
  std::vector<size_t> firstItems_;  // the index of each section's first item in `items_`
  CGSize size_;
  CGFloat lineLength_ = 0, itemGap_ = 0;  // `itemGap_` is the gap between the items of the previous line
};
