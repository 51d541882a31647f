/*
 * Gives a layout its weak link to the collection view and its default answers: without a view,
 * `invalidateLayout` does nothing, and a layout that doesn't override
 * `layoutAttributesForElementsInRect` returns an empty array instead of null.
 */
#include "platform/UIKit/Lists/UICollectionViewLayout.h"

#include "platform/Runtime/Values/NSArray.h"
#include "platform/UIKit/Lists/UICollectionView.h"

IMPLEMENT(UICollectionViewLayoutAttributes)
IMPLEMENT(UICollectionViewUpdateItem)
IMPLEMENT(UICollectionViewLayout)

LayoutAttributes UICollectionViewLayoutAttributes::layoutAttributesForCellWithIndexPath(const IndexPath& path) {
  auto attributes = make<UICollectionViewLayoutAttributes>();
  attributes->setIndexPath(path);
  return attributes;
}

Ref<UICollectionView> UICollectionViewLayout::collectionView() const { return view_; }
void UICollectionViewLayout::invalidateLayout() {
  if (auto view = view_.get()) view->markLayoutInvalid();
}
Array UICollectionViewLayout::layoutAttributesForElementsInRect(CGRect) { return make<NSArray>(); }
