// The data source and the delegate of a collection view.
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
  // For a deleted item, the index path is the one from before the deletion.
  virtual void collectionViewDidEndDisplayingCellForItemAtIndexPath(CollectionView, const Ref<UICollectionViewCell>&,
                                                                    const IndexPath&) {}

 protected:
  ~UICollectionViewDelegate() = default;
};

// The delegate of a collection view with a flow layout. Functions that aren't overridden return the layout's own
// properties.
class UICollectionViewDelegateFlowLayout : public UICollectionViewDelegate {
 public:
  virtual CGSize collectionViewLayoutSizeForItemAtIndexPath(CollectionView, Layout layout, const IndexPath&);
  virtual UIEdgeInsets collectionViewLayoutInsetForSectionAtIndex(CollectionView, Layout layout, int64_t);
  virtual CGFloat collectionViewLayoutMinimumLineSpacingForSectionAtIndex(CollectionView, Layout layout, int64_t);
  virtual CGFloat collectionViewLayoutMinimumInteritemSpacingForSectionAtIndex(CollectionView, Layout layout, int64_t);
  // These return the space to leave before and after the items of a section. By default, there is none.
  virtual CGSize collectionViewLayoutReferenceSizeForHeaderInSection(CollectionView, Layout, int64_t) { return {}; }
  virtual CGSize collectionViewLayoutReferenceSizeForFooterInSection(CollectionView, Layout, int64_t) { return {}; }

 protected:
  ~UICollectionViewDelegateFlowLayout() = default;
};
