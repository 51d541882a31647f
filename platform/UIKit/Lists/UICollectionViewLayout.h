// Calculates where the items of a collection view lie. The collection view first calls `prepareLayout`, then requests
// the content size and the attributes of the visible items.
#pragma once
#include "platform/Graphics/CGGeometry.h"
#include "platform/Runtime/Values/NSIndexPath.h"

class UICollectionView;

// How and where one item is drawn.
class UICollectionViewLayoutAttributes : public NSObject {
  OBJECT(UICollectionViewLayoutAttributes, NSObject)
  UICollectionViewLayoutAttributes() { alpha_ = 1; }
  void init() override {}
  static Ref<UICollectionViewLayoutAttributes> layoutAttributesForCellWithIndexPath(const IndexPath& path);
  PROPERTY(IndexPath, indexPath, setIndexPath)
  PROPERTY(CGRect, frame, setFrame)
  PROPERTY(CGFloat, alpha, setAlpha)
  PROPERTY(int64_t, zIndex, setZIndex)  // items with a higher index are in front
};
using LayoutAttributes = Ref<UICollectionViewLayoutAttributes>;

enum UICollectionUpdateAction : int64_t { UICollectionUpdateActionInsert, UICollectionUpdateActionDelete };

class UICollectionViewUpdateItem : public NSObject {
  OBJECT(UICollectionViewUpdateItem, NSObject)
  void init() override {}
  PROPERTY(UICollectionUpdateAction, updateAction, setUpdateAction)
  PROPERTY(IndexPath, indexPathBeforeUpdate, setIndexPathBeforeUpdate)  // set for a deleted item
  PROPERTY(IndexPath, indexPathAfterUpdate, setIndexPathAfterUpdate)    // set for an inserted item
};

class UICollectionViewLayout : public NSObject {
  OBJECT(UICollectionViewLayout, NSObject)
  void init() override {}
  virtual Ref<UICollectionView> collectionView() const;
  virtual void invalidateLayout();  // makes the collection view call `prepareLayout` again

  virtual void prepareLayout() {}
  virtual CGSize collectionViewContentSize() const { return {}; }
  virtual Array layoutAttributesForElementsInRect(CGRect rect);
  virtual LayoutAttributes layoutAttributesForItemAtIndexPath(const IndexPath&) { return {}; }
  // Called when the bounds change. A new size invalidates the layout in any case.
  virtual bool shouldInvalidateLayoutForBoundsChange(CGRect) { return false; }

  // These can change where scrolling ends: after a drag, and after this layout has replaced another one. The velocity
  // is in points per millisecond.
  virtual CGPoint targetContentOffsetForProposedContentOffsetWithScrollingVelocity(CGPoint proposed, CGPoint) {
    return proposed;
  }
  virtual CGPoint targetContentOffsetForProposedContentOffset(CGPoint proposed) { return proposed; }

  // Return how an item looks at the start of its animation when it becomes visible, and at the end when it is deleted.
  // If they return null, the item fades in or out without moving.
  virtual void prepareForCollectionViewUpdates(const Array&) {}
  virtual LayoutAttributes initialLayoutAttributesForAppearingItemAtIndexPath(const IndexPath&) { return {}; }
  virtual LayoutAttributes finalLayoutAttributesForDisappearingItemAtIndexPath(const IndexPath&) { return {}; }
  virtual void finalizeCollectionViewUpdates() {}

  // `view` is null when another layout replaces this one.
  virtual void setCollectionView(const Ref<UICollectionView>& view) { view_ = view; }

 private:
  Weak<UICollectionView> view_;
};
