// The part of QWCollectionViewLayoutController that handles the rotation of the device.
#include "framework/Classes/UI/Public/Collection/QWCollectionViewLayoutController.h"
#include "framework/Classes/UI/Public/Controllers/Snapshots/Snapshot.h"
#include "platform/UIKit/Views/UIImageView.h"

using List = QWCollectionViewLayoutController;

Ref<UIImageView> List::newSnapshotView() {
  auto snapshotView = make<UIImageView>(collectionView()->bounds());
  snapshotView->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  snapshotView->setHidden(true);
  view()->addSubview(snapshotView);
  return snapshotView;
}

void List::willRotateToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) {
  super::willRotateToInterfaceOrientationDuration(to, duration);
  auto list = collectionView();
  if (!list) return;
  list->setContentOffsetAnimated(list->contentOffset(), false);
  auto frameworkLayout = as<QWCollectionViewLayout>(list->collectionViewLayout());
  auto selected = list->indexPathsForSelectedItems();
  setIndexPathToReachAfterRotation(frameworkLayout     ? frameworkLayout->indexPathForViewOfInterest()
                                   : selected->count() ? as<NSIndexPath>(selected[0])
                                                       : nullptr);
  if (!optimizedOrientationChangedEnabled()) return;
  ++fadeCount_;
  list->setHidden(false);  // a previous rotation may still be fading
  beforeRotationImageView()->setImage(snapshot(*list));
  beforeRotationImageView()->setHidden(false);
  beforeRotationImageView()->setAlpha(1);
  afterRotationImageView()->setAlpha(0);
}
void List::willAnimateRotationToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) {
  super::willAnimateRotationToInterfaceOrientationDuration(to, duration);
  updateRotationWithOrientation(to);
}

void List::updateRotationWithOrientation(UIInterfaceOrientation) {
  if (!collectionView()) return;
  UIView::performWithoutAnimation([&] { scrollToItemOfInterest(); });
  if (optimizedOrientationChangedEnabled()) fadeToNewSnapshot();
}
void List::scrollToItemOfInterest() {
  auto list = collectionView();
  auto path = indexPathToReachAfterRotation();
  if (auto layout = list->collectionViewLayout()) layout->invalidateLayout();
  list->layoutSubviews();
  if (auto frameworkLayout = as<QWCollectionViewLayout>(list->collectionViewLayout()))
    list->setContentOffset(frameworkLayout->contentOffsetForViewAtIndexPath(path));
  else if (path)
    list->scrollToItemAtIndexPathAtScrollPositionAnimated(
        path, UICollectionViewScrollPositionCenteredVertically | UICollectionViewScrollPositionCenteredHorizontally,
        false);
  else  // scrolls back from beyond the edge, in case the rotation has interrupted a bounce
    list->scrollRectToVisibleAnimated(UIEdgeInsetsInsetRect(list->bounds(), list->contentInset()), false);
  list->layoutIfNeeded();
}
void List::fadeToNewSnapshot() {
  constexpr double duration = 0.3;
  auto before = beforeRotationImageView(), after = afterRotationImageView();
  UIView::performWithoutAnimation([&] {
    after->setImage(snapshot(*collectionView()));
    after->setHidden(false);
    after->setAlpha(0);
    before->setHidden(false);
    collectionView()->setHidden(true);
  });
  UIView::animateWithDurationAnimationsCompletion(
      duration, [&] { after->setAlpha(1); },
      [self = Ref<List>(this), fade = fadeCount_](bool) {
        if (fade != self->fadeCount_) return;
        self->beforeRotationImageView()->setHidden(true);
        self->afterRotationImageView()->setHidden(true);
        self->collectionView()->setHidden(false);
      });
}
