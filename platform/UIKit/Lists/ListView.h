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
  Ref<ListCell> cellTouchedIn(const Ref<UIView>& view) const;  // nothing where a control or another list takes it
  void highlight(const Ref<ListCell>& cell);                   // this one alone
  void choose(const Ref<ListCell>& cell);

 protected:
  using Counts = ListUpdate::Counts;

  // ---- what subclasses answer
  virtual bool hasDataSource() const = 0;
  virtual Counts askCounts() = 0;
  virtual void arrange() = 0;  // finds out where each item lies
  virtual CGSize arrangedSize() const = 0;
  virtual bool fits(CGSize former) = 0;                      // whether what was arranged for another size still holds
  virtual std::vector<ListPlace> placesIn(CGRect area) = 0;  // in order
  virtual ListLook lookOf(ListPlace place) const = 0;
  virtual Ref<ListCell> askCell(ListPlace place) = 0;
  virtual void willShow(const Ref<ListCell>&, ListPlace) {}
  virtual void didHide(const Ref<ListCell>&, ListPlace) {}
  virtual void arrangeOthers(const ListUpdate*) {}        // that belong to the list and are no items; in an update, too
  virtual bool isHeld(ListPlace) const { return false; }  // its cell stays, wherever it is
  virtual int64_t lowestIndex() const { return 0; }       // of a cell among the subviews

  virtual bool mayHighlight(ListPlace) { return true; }
  virtual ListPlace willChoose(ListPlace place) { return place; }  // nowhere refuses
  virtual void didChoose(ListPlace) {}

  // ---- updates
  void openUpdate();
  void closeUpdate();
  template <class Say>
  void update(Say&& say) {  // outside of a block it is one of its own
    openUpdate();
    say(update_);
    closeUpdate();
  }
  // The item stands there from now on, before the data source knows.
  void carry(ListPlace from, ListPlace to);
  // How cells look where an update brings them from, and where it takes them. Nowhere stands for new and deleted items.
  virtual void willArrangeAnew(const ListUpdate&) {}
  virtual void didFollow() {}
  virtual ListLook lookBefore(const ListUpdate& update, ListPlace before, ListPlace now) const = 0;
  virtual ListLook lookAfter(const ListUpdate& update, ListPlace before, ListPlace now) const = 0;
  virtual bool isAnimated(const ListUpdate&) const { return true; }

  // ---- what it knows
  const Counts& counts();  // loads where nothing has been loaded yet
  bool has(ListPlace place);
  bool isLoaded() const { return loaded_; }
  void forget() { loaded_ = false, setNeedsLayout(); }  // the data source is another one
  void arrangeLater() { arrangedFor_ = {-1, -1}, setNeedsLayout(); }
  void arrangeAnew();  // heights have changed, items haven't
  void sizeAnew();     // what lies around the items has another size
  bool isAtWork() const { return works_; }

  using Cells = std::map<ListPlace, Ref<ListCell>>;
  const Cells& cells() const { return cells_; }  // in sight, and the one in which the user types
  std::vector<ListPlace> placesInSight() const;
  Array cellsInSight() const;
  static Array pathsOf(const std::vector<ListPlace>& places);
  Ref<ListCell> cellAt(ListPlace place) const;
  ListPlace placeOf(const Ref<ListCell>& cell) const;
  ReusableCells reusable_;

  ListPlace selected() const { return selected_; }
  void select(ListPlace place, bool animated);

 private:
  struct Leaving {
    Ref<ListCell> cell;
    ListPlace place;
    ListLook look;
  };
  void load();
  void showItems();
  using Dropping = Passing<void(const Ref<ListCell>&, ListPlace)>;
  void dropAllBut(const std::vector<ListPlace>& wanted, Dropping drop);
  Ref<ListCell> showItem(ListPlace place);
  void putAway(const Ref<ListCell>& cell, ListPlace place);
  bool isTypedIn(const Ref<ListCell>& cell) const;
  bool staysOutOfSight(const Ref<ListCell>& cell, ListPlace place) const { return isHeld(place) || isTypedIn(cell); }
  void follow(const ListUpdate& update);
  std::vector<Leaving> lead(const ListUpdate& update);
  void move(const ListUpdate& update, std::vector<Leaving>& leaving, bool animated);

  Counts counts_;
  Cells cells_;
  CGSize arrangedFor_;
  ListPlace selected_;
  Weak<ListCell> highlighted_;
  ListUpdate update_;
  int open_ = 0;  // update blocks
  bool loaded_ = false;
  bool works_ = false;  // asks for items just now
  bool mustReload_ = false;
  bool placesAnew_ = false;  // the cells that it has
  CGSize shownIn_;
};
