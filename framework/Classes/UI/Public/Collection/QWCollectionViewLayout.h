// The base of the framework's layouts. A subclass provides the frame of each item, the size of the content, and the
// item of interest, which is the one that the user is looking at. Frames are cached until the number of items or the
// size of the view changes.
//
// A layout can be the child of another layout. It then uses the collection view of its parent.
#pragma once
#include "platform/UIKit/Lists/UICollectionViewLayout.h"

class QWCollectionViewLayout : public UICollectionViewLayout {
  OBJECT(QWCollectionViewLayout, UICollectionViewLayout)

  // ---- for subclasses to implement, like collectionViewContentSize

  virtual CGRect frameForViewAtIndexPath(const IndexPath&) const { return {}; }
  virtual IndexPath indexPathForViewOfInterest() const { return {}; }
  // Returns the content offset at which the view shows an item. A null `path` stands for the first item.
  virtual CGPoint contentOffsetForViewAtIndexPath(const IndexPath& path) const;

  // ---- finding items

  int64_t numberOfItems() const { return int64_t(indexPaths().size()); }  // in all sections
  virtual IndexPath indexPathForViewAtPoint(CGPoint point) const;
  IndexPath indexPathForViewNearPoint(CGPoint point) const;  // null only if there are no items

  // ---- child layouts

  PROPERTY(Weak<UICollectionViewLayout>, parentCollectionViewLayout, setParentCollectionViewLayout)
  Ref<UICollectionView> collectionView() const override;
  void invalidateLayout() override;

  void prepareLayout() override;
  LayoutAttributes layoutAttributesForItemAtIndexPath(const IndexPath& path) override;
  Array layoutAttributesForElementsInRect(CGRect rect) override;

 protected:
  const std::vector<IndexPath>& indexPaths() const;  // of all items, in order
  void discardFrames() { attributes_.clear(), isPrepared_ = false; }
  CGRect visibleRect() const;  // empty if there is no collection view

 private:
  LayoutAttributes createAttributes(const IndexPath& path, CGRect content, int64_t& misplaced) const;

  mutable std::vector<int64_t> counts_;
  mutable std::vector<IndexPath> indexPaths_;
  std::vector<std::vector<LayoutAttributes>> attributes_;  // by section and item
  std::vector<int64_t> preparedCounts_;
  CGSize preparedSize_;
  bool isPrepared_ = false;
};
