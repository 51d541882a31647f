// The base of the framework's layouts. A subclass says where one item goes, how large the content is and which item the
// user looks at. Frames are asked for once, and again when the items or the size of the view have changed.
//
// A layout may also be the child of another one, whose collection view it uses.
#pragma once
#include "platform/UIKit/Lists/UICollectionViewLayout.h"

class QWCollectionViewLayout : public UICollectionViewLayout {
  OBJECT(QWCollectionViewLayout, UICollectionViewLayout)

  // ---- for subclasses to answer, with collectionViewContentSize

  virtual CGRect frameForViewAtIndexPath(const IndexPath&) const { return {}; }
  virtual IndexPath indexPathForViewOfInterest() const { return {}; }
  // Where the view shows the item. Nothing stands for the first one.
  virtual CGPoint contentOffsetForViewAtIndexPath(const IndexPath& path) const;

  // ---- finding items

  int64_t numberOfItems() const { return int64_t(indexPaths().size()); }  // of all sections
  virtual IndexPath indexPathForViewAtPoint(CGPoint point) const;
  IndexPath indexPathForViewNearPoint(CGPoint point) const;  // nothing only where there are no items

  // ---- children

  PROPERTY(Weak<UICollectionViewLayout>, parentCollectionViewLayout, setParentCollectionViewLayout)
  Ref<UICollectionView> collectionView() const override;
  void invalidateLayout() override;

  void prepareLayout() override;
  LayoutAttributes layoutAttributesForItemAtIndexPath(const IndexPath& path) override;
  Array layoutAttributesForElementsInRect(CGRect rect) override;

 protected:
  const std::vector<IndexPath>& indexPaths() const;  // of all items, in order
  void discardFrames() { attributes_.clear(), isPrepared_ = false; }
  CGRect visibleRect() const;  // nothing without a view

 private:
  LayoutAttributes createAttributes(const IndexPath& path, CGRect content, int64_t& misplaced) const;

  mutable std::vector<int64_t> counts_;
  mutable std::vector<IndexPath> indexPaths_;
  std::vector<std::vector<LayoutAttributes>> attributes_;  // by section and item
  std::vector<int64_t> preparedCounts_;
  CGSize preparedSize_;
  bool isPrepared_ = false;
};
