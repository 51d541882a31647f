// Shows a list in a collection view, with any layout. While the view is visible, changes are applied item by item. If
// the list changes while it is hidden, it reloads when it appears again.
//
//   make<QWCollectionViewLayoutController>(make<QWCollectionViewPageLayout>(), films, factory);
//
// When the device rotates, the item that the user is looking at stays visible, and a snapshot of the old layout fades
// into one of the new layout.
#pragma once
#include "framework/Classes/UI/Public/Collection/QWCollectionViewMorphableLayout.h"
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionViewController.h"
#include "platform/UIKit/Lists/UICollectionView.h"

class UIImageView;

class QWCollectionViewLayoutController : public QWCollectionViewController,
                                         public UICollectionViewDataSource,
                                         public UICollectionViewDelegateFlowLayout,
                                         public QWCollectionViewMorphableLayoutDelegate {
  OBJECT(QWCollectionViewLayoutController, QWCollectionViewController)
  void init(const Ref<UICollectionViewLayout>& layout, const Ref<QWCollection>& collection,
            const Ref<QWCollectionCellControllerFactory>& factory);
  void setupWithLayoutCollectionFactory(const Ref<UICollectionViewLayout>& layout, const Ref<QWCollection>& collection,
                                        const Ref<QWCollectionCellControllerFactory>& factory);
  void postInit() override;
  void dealloc() override;

  ACCESSORS(Ref<UICollectionViewLayout>, layout, setLayout)
  PROPERTY(Ref<UICollectionView>, collectionView, setCollectionView)
  virtual Class& collectionViewClass() const { return UICollectionView::theClass(); }
  // False if the view must reload when it appears.
  PROPERTY(bool, collectionViewHasBeenReloaded, setCollectionViewHasBeenReloaded)
  PROPERTY(bool, scrolling, setScrolling)  // from the start of a drag until scrolling has ended

  // ---- the view and its rotation

  // Pages are as large as the view, so navigation bars and toolbars must not cover a part of it.
  UIRectEdge edgesForExtendedLayout() const override {
    return is<QWCollectionViewLayout>(layout_) ? UIRectEdgeNone : super::edgesForExtendedLayout();
  }
  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void willRotateToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) override;
  void willAnimateRotationToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) override;
  void updateRotationWithOrientation(UIInterfaceOrientation to);
  // If true, a snapshot of the old layout fades into one of the new layout when the device rotates.
  PROPERTY(bool, optimizedOrientationChangedEnabled, setOptimizedOrientationChangedEnabled)
  PROPERTY(Ref<UIImageView>, beforeRotationImageView, setBeforeRotationImageView)
  PROPERTY(Ref<UIImageView>, afterRotationImageView, setAfterRotationImageView)
  PROPERTY(IndexPath, indexPathToReachAfterRotation, setIndexPathToReachAfterRotation)

  // ---- the list

  Ref<UIView> contentView() const override { return collectionView(); }
  Array visibleIndexPaths() const override;
  Ref<UIView> viewAtIndexPath(const IndexPath& path) override;
  Ref<UIView> dequeueReusableViewWithIdentifierForIndexPath(const String& identifier, const IndexPath& path) override;
  void updateSizeForControllerAtIndexPath(const IndexPath&) override {}

  void setObjectController(Ref<QWObjectController> controller) override;
  void reload() override;
  void didReload() override;
  void didEndUpdates() override { applyPendingRemoval(); }
  void didInsertObjectsAtIndexPaths(const Array& objects, const Array& paths) override;
  void didRemoveObjectsAtIndexPaths(const Array& objects, const Array& paths) override;
  void didInsertSectionAtIndex(int64_t section) override;
  void didRemoveSectionAtIndex(int64_t section) override;

  // While the view isn't visible, these functions only mark the list for a reload.
  void objectControllerInsertObjectsAtIndexPaths(From from, const Array& objects, const Array& paths) override;
  void objectControllerRemoveObjectsAtIndexPaths(From from, const Array& objects, const Array& paths) override;
  void objectControllerInsertSectionAtIndex(From from, int64_t section) override;
  void objectControllerRemoveSectionAtIndex(From from, int64_t section) override;

  // ---- data source and delegate of the collection view

  int64_t numberOfSectionsInCollectionView(CollectionView) override { return int64_t(sectionsToControllers().size()); }
  int64_t collectionViewNumberOfItemsInSection(CollectionView, int64_t section) override;
  Ref<UICollectionViewCell> collectionViewCellForItemAtIndexPath(CollectionView view, const IndexPath& path) override;
  bool collectionViewShouldHighlightItemAtIndexPath(CollectionView, const IndexPath& path) override;
  bool collectionViewShouldSelectItemAtIndexPath(CollectionView, const IndexPath& path) override;
  void collectionViewDidSelectItemAtIndexPath(CollectionView view, const IndexPath& path) override;
  void collectionViewDidDeselectItemAtIndexPath(CollectionView, const IndexPath& path) override;
  void collectionViewDidEndDisplayingCellForItemAtIndexPath(CollectionView, const Ref<UICollectionViewCell>& cell,
                                                            const IndexPath&) override;
  void scrollViewWillBeginDragging(ScrollView) override { setScrolling(true); }
  void scrollViewDidEndDraggingWillDecelerate(ScrollView, bool willDecelerate) override {
    if (!willDecelerate) didEndScrolling();
  }
  void scrollViewDidEndDecelerating(ScrollView) override { didEndScrolling(); }
  void scrollViewDidEndScrollingAnimation(ScrollView) override { didEndScrolling(); }
  void scrollViewDidScrollToTop(ScrollView) override { didEndScrolling(); }

  CGSize collectionViewLayoutSizeForItemAtIndexPath(CollectionView view, Layout, const IndexPath& path) override;
  UIEdgeInsets collectionViewLayoutInsetForSectionAtIndex(CollectionView, Layout, int64_t) override { return {}; }
  CGFloat collectionViewLayoutMinimumLineSpacingForSectionAtIndex(CollectionView, Layout, int64_t) override {
    return 0;
  }
  CGFloat collectionViewLayoutMinimumInteritemSpacingForSectionAtIndex(CollectionView, Layout, int64_t) override {
    return 0;
  }

  // ---- delegate of a morphable layout: forwards the calls to the visible contents that implement them

  void morphableLayoutWillMorphFormRatioToRatio(Morph morph, double from, double to) override;
  void morphableLayoutIsMorphingWithRatioVelocity(Morph morph, double ratio, double velocity) override;
  void morphableLayoutDidMorphFormRatioToRatio(Morph morph, double from, double to) override;

 protected:
  void updateItemViewControllersVisibility(bool appear) override;

 private:
  bool isVisibleOrMarkForReload();
  void updateCollectionView(FunctionRef<void()> change);
  void applyPendingRemoval();
  void didEndScrolling();
  void forEachVisibleMorphDelegate(FunctionRef<void(const Ref<QWCollectionViewMorphableLayoutDelegate>&)> function);
  Ref<UIImageView> newSnapshotView();
  void scrollToItemOfInterest();
  void fadeToNewSnapshot();

  Ref<UICollectionViewLayout> layout_;
  // Reports a removal to the collection view. Called after the cell controllers have been removed.
  std::function<void()> pendingRemoval_;
  int fadeCount_ = 0;
};
