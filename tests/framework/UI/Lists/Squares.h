// A collection view of numbered squares in a window of 320 by 480, for tests of layouts.
#pragma once
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Lists/UICollectionView.h"
#include "tests/Finger.h"

inline IndexPath itemAt(int64_t item, int64_t section = 0) {
  return NSIndexPath::indexPathForRowInSection(item, section);
}
inline Array oneItem(int64_t item) { return arrayOf(itemAt(item)); }

class Squares : public NSObject, public UICollectionViewDataSource {
  OBJECT(Squares, NSObject)
  std::vector<std::vector<int>> numbers;

  int64_t numberOfSectionsInCollectionView(CollectionView) override { return int64_t(numbers.size()); }
  int64_t collectionViewNumberOfItemsInSection(CollectionView, int64_t section) override {
    return int64_t(numbers[size_t(section)].size());
  }
  Ref<UICollectionViewCell> collectionViewCellForItemAtIndexPath(CollectionView view, const IndexPath& path) override {
    auto cell = view->dequeueReusableCellWithReuseIdentifierForIndexPath("square", path);
    cell->setTag(numbers[size_t(path->section())][size_t(path->item())]);
    return cell;
  }
};

class SquaresOnScreen : public testing::Test, protected Screen {
 protected:
  void show(int64_t count, const Ref<UICollectionViewLayout>& layout) {
    squares->numbers = {{}};
    for (int i = 0; i < count; ++i) squares->numbers[0].push_back(i);
    if (view) view->removeFromSuperview();
    view = make<UICollectionView>(window->bounds(), layout);
    view->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    view->registerClassForCellWithReuseIdentifier(UICollectionViewCell::theClass(), "square");
    view->setDataSource(Ref<UICollectionViewDataSource>(squares.get()));
    window->addSubview(view);
    clock.step();
  }
  CGRect frameOf(int64_t item) {
    clock.step();
    auto cell = view->cellForItemAtIndexPath(itemAt(item));
    return cell ? cell->frame() : CGRect();
  }

  Ref<Squares> squares = make<Squares>();
  Ref<UICollectionView> view;
};
