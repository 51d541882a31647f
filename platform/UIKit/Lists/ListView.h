// The base class of tables and collection views. It creates cells for the visible items only, keeps cells and selection
// with their items during updates, and selects the item that is tapped. Subclasses calculate where each item lies.
#pragma once
#include <map>

#include "platform/UIKit/Lists/ListUpdate.h"
#include "platform/UIKit/Lists/ReusableCells.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"

class ListView : public UIScrollView {
  OBJECT(ListView, UIScrollView)
  void init(CGRect frame) override;

  // Requests all items from the data source again. During an update, or while the list is requesting items, this is
  // postponed until the end of that work.
  void reloadData();
  OPERATION("reloadData", reloadData)

  void layoutSubviews() override;

  // Called by the gesture recognizer that selects items. `cellForTouchedView` returns null if a control or another
  // scroll view was touched.
  Ref<ListCell> cellForTouchedView(const Ref<UIView>& view) const;
  void setHighlightedCell(const Ref<ListCell>& cell);  // removes the highlight from the previous cell
  void selectTappedCell(const Ref<ListCell>& cell);

 protected:
  using Counts = ListUpdate::Counts;

  // ---- implemented by subclasses
  virtual bool hasDataSource() const = 0;
  virtual Counts countItems() = 0;
  virtual void calculateLayout() = 0;  // determines where each item lies
  virtual CGSize calculatedContentSize() const = 0;
  // Returns false if a layout that was calculated for a list of this size must be calculated again.
  virtual bool isLayoutValidFor(CGSize layoutSize) = 0;
  virtual std::vector<ItemIndex> itemsIn(CGRect area) = 0;  // sorted by section and item
  virtual CellAppearance appearanceOf(ItemIndex index) const = 0;
  virtual Ref<ListCell> requestCell(ItemIndex index) = 0;
  virtual void willShowCell(const Ref<ListCell>&, ItemIndex) {}
  virtual void didHideCell(const Ref<ListCell>&, ItemIndex) {}
  // Positions headers, footers and backgrounds. The argument is null outside of an update.
  virtual void layOutSupplementaryViews(const ListUpdate*) {}
  virtual bool isBeingDragged(ItemIndex) const { return false; }  // the cell of a dragged item is always kept
  virtual int64_t lowestCellIndex() const { return 0; }           // the index in `subviews` where cells are inserted

  virtual bool shouldHighlight(ItemIndex) { return true; }
  // Returns the item to select. An empty index prevents the selection.
  virtual ItemIndex willSelect(ItemIndex index) { return index; }
  virtual void didSelect(ItemIndex) {}

  // ---- updates
  void beginBatchUpdate();
  void endBatchUpdate();
  template <class Record>
  void recordChanges(Record&& record) {  // outside of a batch, this is an update of its own
    beginBatchUpdate();
    record(update_);
    endBatchUpdate();
  }
  // Moves the cell and the selection to the item's new index, before the data source knows about the move.
  void moveItem(ItemIndex from, ItemIndex to);
  // Steps of an update. A cell that becomes visible starts its animation with `initialAppearance`. One that disappears
  // ends its animation with `finalAppearance`. `before` is empty for an inserted item, and `now` is empty for a deleted
  // one.
  virtual void prepareLayoutForUpdate(const ListUpdate&) {}
  virtual void didApplyUpdate() {}
  virtual CellAppearance initialAppearance(const ListUpdate& update, ItemIndex before, ItemIndex now) const = 0;
  virtual CellAppearance finalAppearance(const ListUpdate& update, ItemIndex before, ItemIndex now) const = 0;
  virtual bool shouldAnimate(const ListUpdate&) const { return true; }

  // ---- state, for subclasses
  const Counts& loadedCounts();  // the number of items in each section, which are loaded first if necessary
  bool hasItem(ItemIndex index);
  bool isLoaded() const { return isLoaded_; }
  void setNeedsReload() { isLoaded_ = false, setNeedsLayout(); }  // for example, after the data source was replaced
  void invalidateCalculatedLayout() { layoutBoundsSize_ = {-1, -1}, setNeedsLayout(); }
  void recalculateLayout();  // the items are the same, but their sizes have changed
  void updateContentSize();  // also after a header or footer of the whole list has changed its height
  bool isBusy() const { return isBusy_; }

  using Cells = std::map<ItemIndex, Ref<ListCell>>;
  const Cells& cells() const { return cells_; }  // visible cells, and those that are kept although they aren't visible
  std::vector<ItemIndex> visibleItems() const;
  Array arrayOfVisibleCells() const;
  static Array indexPathsOf(const std::vector<ItemIndex>& indexes);
  Ref<ListCell> cellAt(ItemIndex index) const;
  ItemIndex indexOf(const Ref<ListCell>& cell) const;
  ReusableCells reusableCells_;

  ItemIndex selectedItem() const { return selectedItem_; }
  void setSelectedItem(ItemIndex index, bool animated);

 private:
  struct DisappearingCell {
    Ref<ListCell> cell;
    ItemIndex index;
    CellAppearance appearance;
  };
  void loadItems();
  void updateVisibleCells();
  using CellHandler = FunctionRef<void(const Ref<ListCell>&, ItemIndex)>;
  void removeCellsExcept(const std::vector<ItemIndex>& items, CellHandler handleRemoved);
  Ref<ListCell> addCellFor(ItemIndex index);
  void recycleCell(const Ref<ListCell>& cell, ItemIndex index);
  bool containsFirstResponder(const Ref<ListCell>& cell) const;
  bool mustKeepCell(const Ref<ListCell>& cell, ItemIndex index) const {
    return isBeingDragged(index) || containsFirstResponder(cell);
  }
  void applyUpdate(const ListUpdate& update);
  std::vector<DisappearingCell> moveCellsToNewIndexes(const ListUpdate& update);
  void moveCells(const ListUpdate& update, std::vector<DisappearingCell>& disappearing, bool animated);

  Counts counts_;
  Cells cells_;
  CGSize layoutBoundsSize_;
  ItemIndex selectedItem_;
  Weak<ListCell> highlightedCell_;
  ListUpdate update_;
  int openUpdates_ = 0;  // calls of `beginBatchUpdate` without `endBatchUpdate`
  bool isLoaded_ = false;
  bool isBusy_ = false;  // while the list requests or changes its cells; reloads are postponed then
  bool needsReload_ = false;
  bool needsCellPlacement_ = false;  // the frames of the existing cells are out of date
  CGSize lastLayoutSize_;
};
