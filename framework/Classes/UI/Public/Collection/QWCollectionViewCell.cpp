#include "framework/Classes/UI/Public/Collection/QWCollectionViewCell.h"

#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "platform/UIKit/Lists/UICollectionView.h"

IMPLEMENT(QWCollectionViewCell)

Ref<UICollectionView> QWCollectionViewCell::parentCollectionView() const {
  auto view = superview();
  while (view && !is<UICollectionView>(view)) view = view->superview();
  return as<UICollectionView>(view);
}
CGSize QWCollectionViewCell::preferredSizeConstraintToSize(CGSize size) {
  return layoutBox(contentView()).preferredSizeConstraintToSize(size);
}
