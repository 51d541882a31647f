// What a collection view asks and tells.
#pragma once
#include "platform/Runtime/Values/NSIndexPath.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"

class UICollectionView;
class UICollectionViewCell;
class UICollectionViewLayout;

struct UICollectionViewTerms {
  using CollectionView = const Ref<UICollectionView>&;
  using Layout = const Ref<UICollectionViewLayout>&;
};

class UICollectionViewDataSource : public UICollectionViewTerms {
 public:
  virtual int64_t numberOfSectionsInCollectionView(CollectionView) { return 1; }
  virtual int64_t collectionViewNumberOfItemsInSection(CollectionView, int64_t section) = 0;
  virtual Ref<UICollectionViewCell> collectionViewCellForItemAtIndexPath(CollectionView, const IndexPath&) = 0;

 protected:
  ~UICollectionViewDataSource() = default;
};

class UICollectionViewDelegate : public UIScrollViewDelegate, public UICollectionViewTerms {
 public:
  virtual bool collectionViewShouldHighlightItemAtIndexPath(CollectionView, const IndexPath&) { return true; }
  virtual bool collectionViewShouldSelectItemAtIndexPath(CollectionView, const IndexPath&) { return true; }
  virtual void collectionViewDidSelectItemAtIndexPath(CollectionView, const IndexPath&) {}
  virtual void collectionViewDidDeselectItemAtIndexPath(CollectionView, const IndexPath&) {}
  // The place is the last one that the cell had: that of a deleted item is one before the deletion.
  virtual void collectionViewDidEndDisplayingCellForItemAtIndexPath(CollectionView, const Ref<UICollectionViewCell>&,
                                                                    const IndexPath&) {}

 protected:
  ~UICollectionViewDelegate() = default;
};

// What a flow layout asks as well. By itself each answer is the layout's own.
class UICollectionViewDelegateFlowLayout : public UICollectionViewDelegate {
 public:
  virtual CGSize collectionViewLayoutSizeForItemAtIndexPath(CollectionView, Layout layout, const IndexPath&);
  virtual UIEdgeInsets collectionViewLayoutInsetForSectionAtIndex(CollectionView, Layout layout, int64_t);
  virtual CGFloat collectionViewLayoutMinimumLineSpacingForSectionAtIndex(CollectionView, Layout layout, int64_t);
  virtual CGFloat collectionViewLayoutMinimumInteritemSpacingForSectionAtIndex(CollectionView, Layout layout, int64_t);
  // Room before and after the items of a section.
  virtual CGSize collectionViewLayoutReferenceSizeForHeaderInSection(CollectionView, Layout, int64_t) { return {}; }
  virtual CGSize collectionViewLayoutReferenceSizeForFooterInSection(CollectionView, Layout, int64_t) { return {}; }

 protected:
  ~UICollectionViewDelegateFlowLayout() = default;
};
