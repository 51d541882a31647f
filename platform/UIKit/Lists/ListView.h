// What tables and collection views share: cells for the items in sight and no others, the way of cells and selection
// from old places to new ones, and the finger that chooses an item. Subclasses know where each item lies.
#pragma once
#include <map>

#include "platform/UIKit/Lists/ListUpdate.h"
#include "platform/UIKit/Lists/ReusableCells.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"

class ListView : public UIScrollView {
  OBJECT(ListView, UIScrollView)
  void init(CGRect frame) override;

  // Asks the data source for everything anew. Asked for while rows are being made or changed, it comes right
  // afterwards.
  void reloadData();
  OPERATION("reloadData", reloadData)

  void layoutSubviews() override;

  // The finger that chooses: it may rest on an item, and leave again.
  Ref<ListCell> cellForTouchedView(const Ref<UIView>& view) const;  // nothing where a control or another list takes it
  void setHighlightedCell(const Ref<ListCell>& cell);               // this one alone
  void selectTappedCell(const Ref<ListCell>& cell);

 protected:
  using Counts = ListUpdate::Counts;

  // ---- what subclasses answer
  virtual bool hasDataSource() const = 0;
  virtual Counts countItems() = 0;
  virtual void calculateLayout() = 0;  // finds out where each item lies
  virtual CGSize calculatedContentSize() const = 0;
  virtual bool isLayoutValidFor(CGSize former) = 0;         // whether what was arranged for another size still holds
  virtual std::vector<ListPlace> itemsIn(CGRect area) = 0;  // in order
  virtual CellAppearance appearanceOf(ListPlace place) const = 0;
  virtual Ref<ListCell> requestCell(ListPlace place) = 0;
  virtual void willShowCell(const Ref<ListCell>&, ListPlace) {}
  virtual void didHideCell(const Ref<ListCell>&, ListPlace) {}
  virtual void layOutSupplementaryViews(const ListUpdate*) {
  }  // that belong to the list and are no items; in an update, too
  virtual bool isBeingDragged(ListPlace) const { return false; }  // its cell stays, wherever it is
  virtual int64_t lowestCellIndex() const { return 0; }           // of a cell among the subviews

  virtual bool shouldHighlight(ListPlace) { return true; }
  virtual ListPlace willSelect(ListPlace place) { return place; }  // nowhere refuses
  virtual void didSelect(ListPlace) {}

  // ---- updates
  void beginBatchUpdate();
  void endBatchUpdate();
  template <class Say>
  void recordChanges(Say&& say) {  // outside of a block it is one of its own
    beginBatchUpdate();
    say(update_);
    endBatchUpdate();
  }
  // The item stands there from now on, before the data source knows.
  void moveItem(ListPlace from, ListPlace to);
  // How cells look where an update brings them from, and where it takes them. Nowhere stands for new and deleted items.
  virtual void prepareLayoutForUpdate(const ListUpdate&) {}
  virtual void didApplyUpdate() {}
  virtual CellAppearance initialAppearance(const ListUpdate& update, ListPlace before, ListPlace now) const = 0;
  virtual CellAppearance finalAppearance(const ListUpdate& update, ListPlace before, ListPlace now) const = 0;
  virtual bool shouldAnimate(const ListUpdate&) const { return true; }

  // ---- what it knows
  const Counts& loadedCounts();  // loads where nothing has been loaded yet
  bool hasItem(ListPlace place);
  bool isLoaded() const { return isLoaded_; }
  void setNeedsReload() { isLoaded_ = false, setNeedsLayout(); }  // the data source is another one
  void invalidateCalculatedLayout() { layoutBoundsSize_ = {-1, -1}, setNeedsLayout(); }
  void recalculateLayout();  // heights have changed, items haven't
  void updateContentSize();  // what lies around the items has another size
  bool isBusy() const { return isBusy_; }

  using Cells = std::map<ListPlace, Ref<ListCell>>;
  const Cells& cells() const { return cells_; }  // in sight, and the one in which the user types
  std::vector<ListPlace> visibleItems() const;
  Array arrayOfVisibleCells() const;
  static Array indexPathsOf(const std::vector<ListPlace>& places);
  Ref<ListCell> cellAt(ListPlace place) const;
  ListPlace placeOf(const Ref<ListCell>& cell) const;
  ReusableCells reusableCells_;

  ListPlace selectedItem() const { return selectedItem_; }
  void setSelectedItem(ListPlace place, bool animated);

 private:
  struct DisappearingCell {
    Ref<ListCell> cell;
    ListPlace place;
    CellAppearance look;
  };
  void loadItems();
  void updateVisibleCells();
  using CellHandler = Passing<void(const Ref<ListCell>&, ListPlace)>;
  void removeCellsExcept(const std::vector<ListPlace>& wanted, CellHandler drop);
  Ref<ListCell> addCellFor(ListPlace place);
  void recycleCell(const Ref<ListCell>& cell, ListPlace place);
  bool containsFirstResponder(const Ref<ListCell>& cell) const;
  bool mustKeepCell(const Ref<ListCell>& cell, ListPlace place) const {
    return isBeingDragged(place) || containsFirstResponder(cell);
  }
  void applyUpdate(const ListUpdate& update);
  std::vector<DisappearingCell> moveCellsToNewPlaces(const ListUpdate& update);
  void moveCells(const ListUpdate& update, std::vector<DisappearingCell>& leaving, bool animated);

  Counts counts_;
  Cells cells_;
  CGSize layoutBoundsSize_;
  ListPlace selectedItem_;
  Weak<ListCell> highlightedCell_;
  ListUpdate update_;
  int openUpdates_ = 0;  // update blocks
  bool isLoaded_ = false;
  bool isBusy_ = false;  // asks for items just now
  bool needsReload_ = false;
  bool needsCellPlacement_ = false;  // the cells that it has
  CGSize lastLayoutSize_;
};
