// Says where the items of a collection view lie. Subclasses answer what it asks: first they may prepare, then they are
// asked for the content's size and for what lies in the part that is in sight.
#pragma once
#include "platform/Graphics/CGGeometry.h"
#include "platform/Runtime/Values/NSIndexPath.h"

class UICollectionView;

// How one item shows.
class UICollectionViewLayoutAttributes : public NSObject {
  OBJECT(UICollectionViewLayoutAttributes, NSObject)
  UICollectionViewLayoutAttributes() { alpha_ = 1; }
  void init() override {}
  static Ref<UICollectionViewLayoutAttributes> layoutAttributesForCellWithIndexPath(const IndexPath& path);
  PROPERTY(IndexPath, indexPath, setIndexPath)
  PROPERTY(CGRect, frame, setFrame)
  PROPERTY(CGFloat, alpha, setAlpha)
  PROPERTY(int64_t, zIndex, setZIndex)  // drawn in this order
};
using LayoutAttributes = Ref<UICollectionViewLayoutAttributes>;

enum UICollectionUpdateAction : int64_t { UICollectionUpdateActionInsert, UICollectionUpdateActionDelete };

class UICollectionViewUpdateItem : public NSObject {
  OBJECT(UICollectionViewUpdateItem, NSObject)
  void init() override {}
  PROPERTY(UICollectionUpdateAction, updateAction, setUpdateAction)
  PROPERTY(IndexPath, indexPathBeforeUpdate, setIndexPathBeforeUpdate)  // of a deleted item
  PROPERTY(IndexPath, indexPathAfterUpdate, setIndexPathAfterUpdate)    // of an inserted one
};

class UICollectionViewLayout : public NSObject {
  OBJECT(UICollectionViewLayout, NSObject)
  void init() override {}
  virtual Ref<UICollectionView> collectionView() const;
  virtual void invalidateLayout();  // it prepares once more before the next pass

  virtual void prepareLayout() {}
  virtual CGSize collectionViewContentSize() const { return {}; }
  virtual Array layoutAttributesForElementsInRect(CGRect rect);
  virtual LayoutAttributes layoutAttributesForItemAtIndexPath(const IndexPath&) { return {}; }
  virtual bool shouldInvalidateLayoutForBoundsChange(CGRect) { return false; }  // a new size always does

  // Where scrolling is to end, at a drag's end and when this layout takes another one's place. The velocity is in
  // points a millisecond.
  virtual CGPoint targetContentOffsetForProposedContentOffsetWithScrollingVelocity(CGPoint proposed, CGPoint) {
    return proposed;
  }
  virtual CGPoint targetContentOffsetForProposedContentOffset(CGPoint proposed) { return proposed; }

  // Items that come and go: how they look at first, and at last. Without an answer they fade in their place.
  virtual void prepareForCollectionViewUpdates(const Array&) {}
  virtual LayoutAttributes initialLayoutAttributesForAppearingItemAtIndexPath(const IndexPath&) { return {}; }
  virtual LayoutAttributes finalLayoutAttributesForDisappearingItemAtIndexPath(const IndexPath&) { return {}; }
  virtual void finalizeCollectionViewUpdates() {}

  virtual void setCollectionView(const Ref<UICollectionView>& view) { view_ = view; }  // nothing once it has left

 private:
  Weak<UICollectionView> view_;
};
