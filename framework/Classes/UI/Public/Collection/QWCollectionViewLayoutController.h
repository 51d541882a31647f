// A list in a collection view, arranged by any layout. Changes are followed item by item while it is shown; what comes
// while it is away makes it reload when it comes back.
//
//   make<QWCollectionViewLayoutController>(make<QWCollectionViewPageLayout>(), films, factory);
//
// When the device turns, the item that the user looked at stays in sight, and the old picture fades into the new one.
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
  PROPERTY(bool, collectionViewHasBeenReloaded, setCollectionViewHasBeenReloaded)  // else it has missed something
  PROPERTY(bool, scrolling, setScrolling)  // from the begin of a drag until it rests

  // ---- the screen

  // Pages are as large as the view: bars would cover a part of each.
  UIRectEdge edgesForExtendedLayout() const override {
    return is<QWCollectionViewLayout>(layout_) ? UIRectEdgeNone : super::edgesForExtendedLayout();
  }
  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void willRotateToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) override;
  void willAnimateRotationToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) override;
  void updateRotationWithOrientation(UIInterfaceOrientation to);
  PROPERTY(bool, optimizedOrientationChangedEnabled, setOptimizedOrientationChangedEnabled)  // by fading pictures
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

  // While it isn't shown, the object controller's notices only make it reload.
  void objectControllerInsertObjectsAtIndexPaths(From from, const Array& objects, const Array& paths) override;
  void objectControllerRemoveObjectsAtIndexPaths(From from, const Array& objects, const Array& paths) override;
  void objectControllerInsertSectionAtIndex(From from, int64_t section) override;
  void objectControllerRemoveSectionAtIndex(From from, int64_t section) override;

  // ---- what the collection view asks and tells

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
  void scrollViewDidEndDraggingWillDecelerate(ScrollView, bool decelerates) override {
    if (!decelerates) didEndScrolling();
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

  // ---- a morphable layout tells the contents in sight, those that ask for it

  void morphableLayoutWillMorphFormRatioToRatio(Morph morph, double from, double to) override;
  void morphableLayoutIsMorphingWithRatioVelocity(Morph morph, double ratio, double velocity) override;
  void morphableLayoutDidMorphFormRatioToRatio(Morph morph, double from, double to) override;

 protected:
  void updateItemViewControllersVisibility(bool appear) override;

 private:
  bool isShownElseMarkForReload();
  void updateCollectionView(Passing<void()> change);
  void applyPendingRemoval();
  void didEndScrolling();
  void forEachMorphingContent(Passing<void(const Ref<QWCollectionViewMorphableLayoutDelegate>&)> tell);
  Ref<UIImageView> newSnapshotView();
  void scrollToItemOfInterest();
  void fadeToNewSnapshot();

  Ref<UICollectionViewLayout> layout_;
  std::function<void()> pendingRemoval_;  // of items or a section, whose controllers are about to go
  int fadeCount_ = 0;
};
