// A view controller whose view is a collection view.
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"
#include "platform/UIKit/Lists/UICollectionView.h"

class UICollectionViewController : public UIViewController,
                                   public UICollectionViewDataSource,
                                   public UICollectionViewDelegateFlowLayout {
  OBJECT(UICollectionViewController, UIViewController)
  virtual void init(const Ref<UICollectionViewLayout>& layout);
  // Can be null, which `viewDidLoad` checks.
  Ref<UICollectionView> collectionView() const { return as<UICollectionView>(view()); }
  void loadView() override;
  void viewDidLoad() override;

  // The list is empty by default. A subclass that returns a higher count has to override the next
  // function too, because its default has no cell to offer.
  int64_t collectionViewNumberOfItemsInSection(CollectionView, int64_t) override { return 0; }
  Ref<UICollectionViewCell> collectionViewCellForItemAtIndexPath(CollectionView, const IndexPath&) override {
    return {};
  }

 private:
  // Null if no layout was given; `loadView` then relies on the base class.
  Ref<UICollectionViewLayout> layout_;
};
