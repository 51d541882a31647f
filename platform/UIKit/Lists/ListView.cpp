#include "platform/UIKit/Lists/ListView.h"

#include <algorithm>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/CoreAnimation/CATransaction.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/NSException.h"
#include "platform/Runtime/Values/NSArray.h"
#include "platform/UIKit/Controls/UIControl.h"
#include "platform/UIKit/Lists/AreaInSight.h"
#include "platform/UIKit/Lists/ChoosingGestureRecognizer.h"
#include "platform/UIKit/Views/UIWindow.h"

IMPLEMENT(ListView)

namespace {
// Notes for the length of a block that the list asks for items.
class Working {
 public:
  explicit Working(bool& slot) : slot_(slot), outer_(std::exchange(slot, true)) {}
  ~Working() { slot_ = outer_; }

 private:
  bool &slot_, outer_;
};
}  // namespace

void ListView::init(CGRect frame) {
  UIScrollView::init(frame);
  addGestureRecognizer(make<ChoosingGestureRecognizer>());
}

// ---- loading

void ListView::reloadData() {
  if (works_ || open_)
    mustReload_ = true;
  else
    load();
  setNeedsLayout();
}
void ListView::load() {
  mustReload_ = false;
  loaded_ = false;  // whoever stops typing now may change something, which is checked against nothing
  highlight(nullptr);
  selected_ = {};
  {
    Working now(works_);
    auto former = std::exchange(cells_, {});
    for (auto at = former.rbegin(); at != former.rend(); ++at)
      putAway(at->second, at->first);  // each finds its own again
    loaded_ = hasDataSource();
    counts_ = loaded_ ? askCounts() : Counts();
  }
  arrangeAnew();
}
void ListView::arrangeAnew() {
  {
    Working now(works_);
    arrangedFor_ = bounds().size;
    arrange();
  }
  sizeAnew();
}
void ListView::sizeAnew() {
  placesAnew_ = true;
  setContentSize(arrangedSize());
}
const ListView::Counts& ListView::counts() {
  if (!loaded_ && !works_ && !open_ && hasDataSource()) reloadData();
  return counts_;
}
bool ListView::has(ListPlace place) {
  auto& all = counts();
  return place && place.section < int64_t(all.size()) && place.item < all[size_t(place.section)];
}

// ---- what is in sight

void ListView::layoutSubviews() {
  UIScrollView::layoutSubviews();
  if (isDragging()) highlight(nullptr);             // the finger that rested on it scrolls now
  if (works_ || open_) return;                      // it comes when that is over
  if (!loaded_ || mustReload_ || !hasDataSource())  // which may have gone without a word
    load();
  else if (!fits(arrangedFor_))
    arrangeAnew();
  // Cells may grow with the list by themselves, which is none of their business.
  if (auto size = bounds().size; std::exchange(shownIn_, size) != size) placesAnew_ = true;
  showItems();
  arrangeOthers(nullptr);
}

void ListView::showItems() {
  Working now(works_);
  auto wanted = placesIn(areaInSight(*this));
  dropAllBut(wanted, [&](const Ref<ListCell>& cell, ListPlace place) { putAway(cell, place); });
  if (std::exchange(placesAnew_, false))
    for (auto& [place, cell] : cells_) cell->show(lookOf(place));
  for (auto place : wanted)
    if (!cells_.count(place)) showItem(place);
}
void ListView::dropAllBut(const std::vector<ListPlace>& wanted, Dropping drop) {
  for (auto at = cells_.begin(); at != cells_.end();) {
    auto [place, cell] = *at;
    bool stays = std::binary_search(wanted.begin(), wanted.end(), place) || staysOutOfSight(cell, place);
    at = stays ? std::next(at) : cells_.erase(at);
    if (!stays) drop(cell, place);
  }
}

[[noreturn]] static void refuse(const std::string& what, ListPlace place) {
  throw NSException(NSInternalInconsistencyException, "The data source gives " + what + " for item " +
                                                          std::to_string(place.item) + " of section " +
                                                          std::to_string(place.section));
}
Ref<ListCell> ListView::showItem(ListPlace place) {
  Ref<ListCell> cell;
  UIView::performWithoutAnimation([&] {
    cell = askCell(place);
    if (!cell) refuse("no cell", place);
    if (placeOf(cell)) refuse("the cell of another one", place);
    cells_[place] = cell;
    cell->setLeaving(false);
    cell->show(lookOf(place));
    if (cell->selected() != (place == selected_)) cell->setSelectedAnimated(place == selected_, false);
    willShow(cell, place);
    insertSubviewAtIndex(cell, lowestIndex());
    cell->layoutIfNeeded();  // its content has come with it, and doesn't follow by itself
  });
  return cell;
}
void ListView::putAway(const Ref<ListCell>& cell, ListPlace place) {
  if (cell->superview() == this) cell->removeFromSuperview();
  cell->layer()->removeAllAnimations();
  reusable_.put(cell);
  didHide(cell, place);
}

// It keeps its row, however far that is scrolled away.
bool ListView::isTypedIn(const Ref<ListCell>& cell) const {
  auto first = window() ? as<UIView>(window()->firstResponder()) : nullptr;
  return first && first->isDescendantOfView(cell);
}

std::vector<ListPlace> ListView::placesInSight() const {
  std::vector<ListPlace> places;
  for (auto& [place, cell] : cells_)
    if (CGRectIntersectsRect(cell->frame(), bounds())) places.push_back(place);
  return places;
}
Array ListView::cellsInSight() const {
  std::vector<Object> all;
  for (auto place : placesInSight()) all.push_back(cellAt(place));
  return make<NSArray>(std::move(all));
}
Array ListView::pathsOf(const std::vector<ListPlace>& places) {
  std::vector<Object> paths;
  for (auto place : places) paths.push_back(place.path());
  return make<NSArray>(std::move(paths));
}
Ref<ListCell> ListView::cellAt(ListPlace place) const {
  auto at = cells_.find(place);
  return at == cells_.end() ? nullptr : at->second;
}
ListPlace ListView::placeOf(const Ref<ListCell>& cell) const {
  auto at = std::find_if(cells_.begin(), cells_.end(), [&](auto& each) { return each.second == cell; });
  return at == cells_.end() ? ListPlace() : at->first;
}

// ---- updates

void ListView::openUpdate() { ++open_; }
void ListView::closeUpdate() {
  if (!open_) return assertionFailure("no update has begun");
  if (--open_) return;
  KeepAlive alive(this);
  auto update = std::exchange(update_, {});
  if (!loaded_ || !hasDataSource()) return setNeedsLayout();
  if (works_ || mustReload_) return reloadData();
  follow(update);
  setNeedsLayout();
}

void ListView::carry(ListPlace from, ListPlace to) {
  auto now = counts_;
  --now[size_t(from.section)];
  ++now[size_t(to.section)];
  ListUpdate moved;
  moved.moveItem(from, to);
  moved.check(counts_, now);
  counts_ = now;
  lead(moved);
}

// The selection and the cells to their new places. Answers what has none any more.
std::vector<ListView::Leaving> ListView::lead(const ListUpdate& update) {
  std::vector<Leaving> leaving;
  selected_ = update.placeNow(selected_);
  for (auto& [before, cell] : std::exchange(cells_, {}))
    if (auto place = update.placeNow(before))
      cells_[place] = cell;
    else
      leaving.push_back({cell, before, {}});
  return leaving;
}

void ListView::follow(const ListUpdate& said) {
  struct Care {  // what a data source has contradicted is asked for anew
    ListView& list;
    bool isOver = false;
    ~Care() {
      if (!isOver) list.forget();
    }
  } care{*this};
  auto update = said;
  auto now = askCounts();
  update.check(counts_, now);
  counts_ = now;
  auto leaving = std::make_shared<std::vector<Leaving>>(lead(update));
  willArrangeAnew(update);
  {
    Working asking(works_);
    arrangedFor_ = bounds().size;
    arrange();
  }
  for (auto& each : *leaving) each.look = lookAfter(update, each.place, {});

  constexpr double duration = 0.3;
  bool animated = window() && UIView::areAnimationsEnabled() && !CATransaction::disableActions() && isAnimated(update);
  auto changes = [&] { move(update, *leaving, animated); };
  auto end = [list = Weak<ListView>(this), leaving](bool) {
    auto self = list.get();
    for (auto& each : *leaving)
      if (self && !self->placeOf(each.cell)) self->putAway(each.cell, each.place);
  };
  if (animated) {
    UIView::animateWithDurationAnimationsCompletion(duration, changes, end);
  } else {
    UIView::performWithoutAnimation(changes);
    end(true);
  }
  didFollow();
  care.isOver = true;
}

void ListView::move(const ListUpdate& update, std::vector<Leaving>& leaving, bool animated) {
  setContentSize(arrangedSize());
  if (window()) {
    Working now(works_);
    auto wanted = placesIn(bounds());
    dropAllBut(wanted, [&](const Ref<ListCell>& cell, ListPlace place) {
      leaving.push_back({cell, place, lookAfter(update, update.placeBefore(place), place)});
    });
    for (auto place : wanted) {
      if (cells_.count(place)) continue;
      auto cell = showItem(place);
      if (animated)
        UIView::performWithoutAnimation([&] { cell->show(lookBefore(update, update.placeBefore(place), place)); });
    }
  }
  auto lead = [](ListCell& cell, const ListLook& look) {
    bool grows = cell.frame().size != look.frame.size;
    cell.show(look);
    if (grows) cell.layoutIfNeeded();
  };
  {
    Working now(works_);  // whoever is laid out here may change the list: that comes when this is over
    for (auto& [place, cell] : cells_) lead(*cell, lookOf(place));
    for (auto& each : leaving) {
      each.cell->setLeaving(true);
      lead(*each.cell, each.look);
    }
  }
  if (window()) arrangeOthers(&update);
}

// ---- choosing

Ref<ListCell> ListView::cellTouchedIn(const Ref<UIView>& view) const {
  for (auto v = view; v && !is<UIControl>(v) && !is<UIScrollView>(v); v = v->superview())
    if (auto cell = as<ListCell>(v); cell && placeOf(cell)) return cell;
  return {};
}
void ListView::highlight(const Ref<ListCell>& cell) {
  if (cell && !mayHighlight(placeOf(cell))) return;
  auto former = highlighted_.get();
  if (former == cell) return;
  highlighted_ = cell;
  if (former) former->setHighlightedAnimated(false, true);
  if (cell) cell->setHighlightedAnimated(true, false);
}
void ListView::choose(const Ref<ListCell>& cell) {
  KeepAlive alive(this);
  auto place = placeOf(cell);
  if (!place) return void(willChoose(place));  // a tap beside the items
  highlight(cell);
  auto chosen = willChoose(place);
  if (!has(chosen)) return highlight(nullptr);
  select(chosen, false);
  highlight(nullptr);
  didChoose(chosen);
}
void ListView::select(ListPlace place, bool animated) {
  auto former = std::exchange(selected_, place);
  if (former == place) return;
  if (auto cell = cellAt(former)) cell->setSelectedAnimated(false, animated);
  if (auto cell = cellAt(place)) cell->setSelectedAnimated(true, animated);
}
