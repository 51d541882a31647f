// Shows items that a layout object positions, for example in a grid.
#pragma once
#include <optional>

#include "platform/UIKit/Lists/ListView.h"
#include "platform/UIKit/Lists/UICollectionViewCell.h"
#include "platform/UIKit/Lists/UICollectionViewDelegate.h"
#include "platform/UIKit/Lists/UICollectionViewLayout.h"

// The position of an item in the visible area after scrolling. A vertical and a horizontal value can be combined.
enum UICollectionViewScrollPosition : uint64_t {
  UICollectionViewScrollPositionNone = 0,
  UICollectionViewScrollPositionTop = 1,
  UICollectionViewScrollPositionCenteredVertically = 2,
  UICollectionViewScrollPositionBottom = 4,
  UICollectionViewScrollPositionLeft = 8,
  UICollectionViewScrollPositionCenteredHorizontally = 16,
  UICollectionViewScrollPositionRight = 32
};

class UICollectionView : public ListView {
  OBJECT(UICollectionView, ListView)
  void init(CGRect frame) override;
  virtual void init(CGRect frame, const Ref<UICollectionViewLayout>& layout);

  // Both are weak references. The delegate also receives the scroll view's events.
  ACCESSORS(Weak<UICollectionViewDataSource>, dataSource, setDataSource)
  void setDelegate(Ref<UIScrollViewDelegate> delegate) override;

  ACCESSORS(Ref<UICollectionViewLayout>, collectionViewLayout, setCollectionViewLayout)
  void setCollectionViewLayoutAnimated(const Ref<UICollectionViewLayout>& layout, bool animated);
  ACCESSORS(Ref<UIView>, backgroundView, setBackgroundView)  // fills the visible area and doesn't scroll

  // Each call is an update of its own. Change the data source first, because its item counts are checked.
  void insertItemsAtIndexPaths(const Array& paths);
  void deleteItemsAtIndexPaths(const Array& paths);
  void insertSections(const IndexSet& sections);
  void deleteSections(const IndexSet& sections);

  int64_t numberOfSections() { return int64_t(loadedCounts().size()); }
  int64_t numberOfItemsInSection(int64_t section);

  void registerClassForCellWithReuseIdentifier(Class& c, const String& identifier);
  // Registers a function that creates cells, for example from an interface file.
  void registerMakerForCellWithReuseIdentifier(const std::function<Ref<UICollectionViewCell>()>& maker,
                                               const String& identifier);
  Ref<UICollectionViewCell> dequeueReusableCellWithReuseIdentifierForIndexPath(const String& identifier,
                                                                               const IndexPath& path);

  // Visible cells and items, in order.
  Array visibleCells() const;
  Array indexPathsForVisibleItems() const;
  Ref<UICollectionViewCell> cellForItemAtIndexPath(const IndexPath& path) const;
  IndexPath indexPathForCell(const Ref<UICollectionViewCell>& cell) const;

  // Selecting or deselecting an item with these functions doesn't notify the delegate.
  Array indexPathsForSelectedItems() const;
  void selectItemAtIndexPathAnimatedScrollPosition(const IndexPath& path, bool animated, uint64_t position);
  void deselectItemAtIndexPathAnimated(const IndexPath& path, bool animated);
  void scrollToItemAtIndexPathAtScrollPositionAnimated(const IndexPath& path, uint64_t position, bool animated);

  void markLayoutInvalid();
  // For layouts, while the view applies an update: returns the new index path of an item. A deleted item is replaced by
  // the next one, or by the last one if there is none. Returns null if the section is empty.
  IndexPath indexPathAfterUpdate(const IndexPath& path);

 protected:
  bool hasDataSource() const override { return layout_ && dataSource_.get(); }
  Counts countItems() override;
  void calculateLayout() override;
  CGSize calculatedContentSize() const override { return layoutSize_; }
  bool isLayoutValidFor(CGSize layoutSize) override;
  std::vector<ItemIndex> itemsIn(CGRect area) override;
  CellAppearance appearanceOf(ItemIndex index) const override;
  Ref<ListCell> requestCell(ItemIndex index) override;
  void didHideCell(const Ref<ListCell>& cell, ItemIndex index) override;
  void layOutSupplementaryViews(const ListUpdate* update) override;
  int64_t lowestCellIndex() const override { return bool(backgroundView_); }
  bool shouldHighlight(ItemIndex index) override;
  ItemIndex willSelect(ItemIndex index) override;
  void didSelect(ItemIndex index) override;

  void prepareLayoutForUpdate(const ListUpdate& update) override;
  void didApplyUpdate() override;
  CellAppearance initialAppearance(const ListUpdate& update, ItemIndex before, ItemIndex now) const override;
  CellAppearance finalAppearance(const ListUpdate& update, ItemIndex before, ItemIndex now) const override;
  CGPoint restingOffset(CGPoint proposed, CGPoint velocity) override;

 private:
  using Appearances = std::map<ItemIndex, CellAppearance>;
  std::optional<CellAppearance> appearanceFrom(const LayoutAttributes& attributes) const;

  Weak<UICollectionViewDataSource> dataSource_;
  Weak<UICollectionViewDelegate> delegate_;
  // `previousLayout_` is set during an animated change of the layout.
  Ref<UICollectionViewLayout> layout_, previousLayout_;
  Ref<UIView> backgroundView_;
  CGSize layoutSize_;
  CGRect lastCheckedBounds_;                // the bounds when the layout was last checked for validity
  Appearances appearances_;                 // of the visible items
  Appearances previousAppearances_;         // `appearances_` before the current update
  std::optional<ListUpdate> layoutUpdate_;  // the current update, if the layout takes part in it
  ItemIndex previousSelection_;
  bool isLayoutInvalid_ = false;
};
