// A list of items that a layout arranges.
#pragma once
#include <optional>

#include "platform/UIKit/Lists/ListView.h"
#include "platform/UIKit/Lists/UICollectionViewCell.h"
#include "platform/UIKit/Lists/UICollectionViewDelegate.h"
#include "platform/UIKit/Lists/UICollectionViewLayout.h"

// One for each way; both may be joined.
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

  // Neither is owned. The delegate is also that of the scroll view.
  ACCESSORS(Weak<UICollectionViewDataSource>, dataSource, setDataSource)
  void setDelegate(Ref<UIScrollViewDelegate> delegate) override;

  ACCESSORS(Ref<UICollectionViewLayout>, collectionViewLayout, setCollectionViewLayout)
  void setCollectionViewLayoutAnimated(const Ref<UICollectionViewLayout>& layout, bool animated);
  ACCESSORS(Ref<UIView>, backgroundView, setBackgroundView)  // it fills the view and doesn't scroll

  // Each call is an update of its own, after which the data source's counts are checked.
  void insertItemsAtIndexPaths(const Array& paths);
  void deleteItemsAtIndexPaths(const Array& paths);
  void insertSections(const IndexSet& sections);
  void deleteSections(const IndexSet& sections);

  int64_t numberOfSections() { return int64_t(loadedCounts().size()); }
  int64_t numberOfItemsInSection(int64_t section);

  void registerClassForCellWithReuseIdentifier(Class& c, const String& identifier);
  // For cells that are made in another way, as those of interface files.
  void registerMakerForCellWithReuseIdentifier(const std::function<Ref<UICollectionViewCell>()>& maker,
                                               const String& identifier);
  Ref<UICollectionViewCell> dequeueReusableCellWithReuseIdentifierForIndexPath(const String& identifier,
                                                                               const IndexPath& path);

  // Cells in sight, in order.
  Array visibleCells() const;
  Array indexPathsForVisibleItems() const;
  Ref<UICollectionViewCell> cellForItemAtIndexPath(const IndexPath& path) const;
  IndexPath indexPathForCell(const Ref<UICollectionViewCell>& cell) const;

  // Selecting in code tells nobody.
  Array indexPathsForSelectedItems() const;
  void selectItemAtIndexPathAnimatedScrollPosition(const IndexPath& path, bool animated, uint64_t position);
  void deselectItemAtIndexPathAnimated(const IndexPath& path, bool animated);
  void scrollToItemAtIndexPathAtScrollPositionAnimated(const IndexPath& path, uint64_t position, bool animated);

  void markLayoutInvalid();

 protected:
  bool hasDataSource() const override { return layout_ && dataSource_.get(); }
  Counts countItems() override;
  void calculateLayout() override;
  CGSize calculatedContentSize() const override { return layoutSize_; }
  bool isLayoutValidFor(CGSize former) override;
  std::vector<ListPlace> itemsIn(CGRect area) override;
  CellAppearance appearanceOf(ListPlace place) const override;
  Ref<ListCell> requestCell(ListPlace place) override;
  void didHideCell(const Ref<ListCell>& cell, ListPlace place) override;
  void layOutSupplementaryViews(const ListUpdate* update) override;
  int64_t lowestCellIndex() const override { return bool(backgroundView_); }
  bool shouldHighlight(ListPlace place) override;
  ListPlace willSelect(ListPlace place) override;
  void didSelect(ListPlace place) override;

  void prepareLayoutForUpdate(const ListUpdate& update) override;
  void didApplyUpdate() override;
  CellAppearance initialAppearance(const ListUpdate& update, ListPlace before, ListPlace now) const override;
  CellAppearance finalAppearance(const ListUpdate& update, ListPlace before, ListPlace now) const override;
  CGPoint restingOffset(CGPoint proposed, CGPoint velocity) override;

 private:
  using Appearances = std::map<ListPlace, CellAppearance>;
  std::optional<CellAppearance> appearanceFrom(const LayoutAttributes& attributes) const;

  Weak<UICollectionViewDataSource> dataSource_;
  Weak<UICollectionViewDelegate> delegate_;
  Ref<UICollectionViewLayout> layout_, previousLayout_;  // the other one while it is exchanged
  Ref<UIView> backgroundView_;
  CGSize layoutSize_;
  CGRect lastCheckedBounds_;         // when the layout was asked last whether it still holds
  Appearances appearances_;          // of what is in sight
  Appearances previousAppearances_;  // before an update
  Array updateItems_;                // of the update under way, for the layout
  ListPlace previousSelection_;
  bool isLayoutInvalid_ = false;
};
