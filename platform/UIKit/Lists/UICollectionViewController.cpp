/*
 * Creates the collection view with the layout given to `init` and then makes the controller its
 * data source and delegate, unless others are set.
 */
#include "platform/UIKit/Lists/UICollectionViewController.h"

IMPLEMENT(UICollectionViewController)

void UICollectionViewController::init(const Ref<UICollectionViewLayout>& layout) {
  layout_ = layout;
  super::init();
}
void UICollectionViewController::loadView() {
  // Without a layout, the base class provides the view.
  if (layout_) return setView(make<UICollectionView>(UIScreen::mainScreen()->bounds(), layout_));
  UIViewController::loadView();
}
void UICollectionViewController::viewDidLoad() {
  UIViewController::viewDidLoad();
  auto view = collectionView();
  if (!view) return;
  if (!view->dataSource()) view->setDataSource(Ref<UICollectionViewDataSource>(this));
  if (!view->delegate()) view->setDelegate(Ref<UIScrollViewDelegate>(this));
}
