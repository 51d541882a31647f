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
  if (isBusy_ || openUpdates_)
    needsReload_ = true;
  else
    loadItems();
  setNeedsLayout();
}
void ListView::loadItems() {
  needsReload_ = false;
  isLoaded_ = false;  // whoever stops typing now may change something, which is checked against nothing
  setHighlightedCell(nullptr);
  selectedItem_ = {};
  {
    Working now(isBusy_);
    auto former = std::exchange(cells_, {});
    for (auto at = former.rbegin(); at != former.rend(); ++at)
      recycleCell(at->second, at->first);  // each finds its own again
    isLoaded_ = hasDataSource();
    counts_ = isLoaded_ ? countItems() : Counts();
  }
  recalculateLayout();
}
void ListView::recalculateLayout() {
  {
    Working now(isBusy_);
    layoutBoundsSize_ = bounds().size;
    calculateLayout();
  }
  updateContentSize();
}
void ListView::updateContentSize() {
  needsCellPlacement_ = true;
  setContentSize(calculatedContentSize());
}
const ListView::Counts& ListView::loadedCounts() {
  if (!isLoaded_ && !isBusy_ && !openUpdates_ && hasDataSource()) reloadData();
  return counts_;
}
bool ListView::hasItem(ListPlace place) {
  auto& all = loadedCounts();
  return place && place.section < int64_t(all.size()) && place.item < all[size_t(place.section)];
}

// ---- what is in sight

void ListView::layoutSubviews() {
  UIScrollView::layoutSubviews();
  if (isDragging()) setHighlightedCell(nullptr);       // the finger that rested on it scrolls now
  if (isBusy_ || openUpdates_) return;                 // it comes when that is over
  if (!isLoaded_ || needsReload_ || !hasDataSource())  // which may have gone without a word
    loadItems();
  else if (!isLayoutValidFor(layoutBoundsSize_))
    recalculateLayout();
  // Cells may grow with the list by themselves, which is none of their business.
  if (auto size = bounds().size; std::exchange(lastLayoutSize_, size) != size) needsCellPlacement_ = true;
  updateVisibleCells();
  layOutSupplementaryViews(nullptr);
}

void ListView::updateVisibleCells() {
  Working now(isBusy_);
  auto wanted = itemsIn(areaInSight(*this));
  removeCellsExcept(wanted, [&](const Ref<ListCell>& cell, ListPlace place) { recycleCell(cell, place); });
  if (std::exchange(needsCellPlacement_, false))
    for (auto& [place, cell] : cells_) cell->applyAppearance(appearanceOf(place));
  for (auto place : wanted)
    if (!cells_.count(place)) addCellFor(place);
}
void ListView::removeCellsExcept(const std::vector<ListPlace>& wanted, CellHandler drop) {
  for (auto at = cells_.begin(); at != cells_.end();) {
    auto [place, cell] = *at;
    bool stays = std::binary_search(wanted.begin(), wanted.end(), place) || mustKeepCell(cell, place);
    at = stays ? std::next(at) : cells_.erase(at);
    if (!stays) drop(cell, place);
  }
}

[[noreturn]] static void refuse(const std::string& what, ListPlace place) {
  throw NSException(NSInternalInconsistencyException, "The data source gives " + what + " for item " +
                                                          std::to_string(place.item) + " of section " +
                                                          std::to_string(place.section));
}
Ref<ListCell> ListView::addCellFor(ListPlace place) {
  Ref<ListCell> cell;
  UIView::performWithoutAnimation([&] {
    cell = requestCell(place);
    if (!cell) refuse("no cell", place);
    if (placeOf(cell)) refuse("the cell of another one", place);
    cells_[place] = cell;
    cell->setDisappearing(false);
    cell->applyAppearance(appearanceOf(place));
    if (cell->selected() != (place == selectedItem_)) cell->setSelectedAnimated(place == selectedItem_, false);
    willShowCell(cell, place);
    insertSubviewAtIndex(cell, lowestCellIndex());
    cell->layoutIfNeeded();  // its content has come with it, and doesn't follow by itself
  });
  return cell;
}
void ListView::recycleCell(const Ref<ListCell>& cell, ListPlace place) {
  if (cell->superview() == this) cell->removeFromSuperview();
  cell->layer()->removeAllAnimations();
  reusableCells_.storeCell(cell);
  didHideCell(cell, place);
}

// It keeps its row, however far that is scrolled away.
bool ListView::containsFirstResponder(const Ref<ListCell>& cell) const {
  auto first = window() ? as<UIView>(window()->firstResponder()) : nullptr;
  return first && first->isDescendantOfView(cell);
}

std::vector<ListPlace> ListView::visibleItems() const {
  std::vector<ListPlace> places;
  for (auto& [place, cell] : cells_)
    if (CGRectIntersectsRect(cell->frame(), bounds())) places.push_back(place);
  return places;
}
Array ListView::arrayOfVisibleCells() const {
  std::vector<Object> all;
  for (auto place : visibleItems()) all.push_back(cellAt(place));
  return make<NSArray>(std::move(all));
}
Array ListView::indexPathsOf(const std::vector<ListPlace>& places) {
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

void ListView::beginBatchUpdate() { ++openUpdates_; }
void ListView::endBatchUpdate() {
  if (!openUpdates_) return assertionFailure("no update has begun");
  if (--openUpdates_) return;
  KeepAlive alive(this);
  auto update = std::exchange(update_, {});
  if (!isLoaded_ || !hasDataSource()) return setNeedsLayout();
  if (isBusy_ || needsReload_) return reloadData();
  applyUpdate(update);
  setNeedsLayout();
}

void ListView::moveItem(ListPlace from, ListPlace to) {
  auto now = counts_;
  --now[size_t(from.section)];
  ++now[size_t(to.section)];
  ListUpdate moved;
  moved.moveItem(from, to);
  moved.validate(counts_, now);
  counts_ = now;
  moveCellsToNewPlaces(moved);
}

// The selection and the cells to their new places. Answers what has none any more.
std::vector<ListView::DisappearingCell> ListView::moveCellsToNewPlaces(const ListUpdate& update) {
  std::vector<DisappearingCell> leaving;
  selectedItem_ = update.newPlace(selectedItem_);
  for (auto& [before, cell] : std::exchange(cells_, {}))
    if (auto place = update.newPlace(before))
      cells_[place] = cell;
    else
      leaving.push_back({cell, before, {}});
  return leaving;
}

void ListView::applyUpdate(const ListUpdate& said) {
  struct Care {  // what a data source has contradicted is asked for anew
    ListView& list;
    bool isOver = false;
    ~Care() {
      if (!isOver) list.setNeedsReload();
    }
  } care{*this};
  auto update = said;
  auto now = countItems();
  update.validate(counts_, now);
  counts_ = now;
  auto leaving = std::make_shared<std::vector<DisappearingCell>>(moveCellsToNewPlaces(update));
  prepareLayoutForUpdate(update);
  {
    Working asking(isBusy_);
    layoutBoundsSize_ = bounds().size;
    calculateLayout();
  }
  for (auto& each : *leaving) each.look = finalAppearance(update, each.place, {});

  constexpr double duration = 0.3;
  bool animated =
      window() && UIView::areAnimationsEnabled() && !CATransaction::disableActions() && shouldAnimate(update);
  auto changes = [&] { moveCells(update, *leaving, animated); };
  auto end = [list = Weak<ListView>(this), leaving](bool) {
    auto self = list.get();
    for (auto& each : *leaving)
      if (self && !self->placeOf(each.cell)) self->recycleCell(each.cell, each.place);
  };
  if (animated) {
    UIView::animateWithDurationAnimationsCompletion(duration, changes, end);
  } else {
    UIView::performWithoutAnimation(changes);
    end(true);
  }
  didApplyUpdate();
  care.isOver = true;
}

void ListView::moveCells(const ListUpdate& update, std::vector<DisappearingCell>& leaving, bool animated) {
  setContentSize(calculatedContentSize());
  if (window()) {
    Working now(isBusy_);
    auto wanted = itemsIn(bounds());
    removeCellsExcept(wanted, [&](const Ref<ListCell>& cell, ListPlace place) {
      leaving.push_back({cell, place, finalAppearance(update, update.oldPlace(place), place)});
    });
    for (auto place : wanted) {
      if (cells_.count(place)) continue;
      auto cell = addCellFor(place);
      if (animated)
        UIView::performWithoutAnimation(
            [&] { cell->applyAppearance(initialAppearance(update, update.oldPlace(place), place)); });
    }
  }
  auto lead = [](ListCell& cell, const CellAppearance& look) {
    bool grows = cell.frame().size != look.frame.size;
    cell.applyAppearance(look);
    if (grows) cell.layoutIfNeeded();
  };
  {
    Working now(isBusy_);  // whoever is laid out here may change the list: that comes when this is over
    for (auto& [place, cell] : cells_) lead(*cell, appearanceOf(place));
    for (auto& each : leaving) {
      each.cell->setDisappearing(true);
      lead(*each.cell, each.look);
    }
  }
  if (window()) layOutSupplementaryViews(&update);
}

// ---- choosing

Ref<ListCell> ListView::cellForTouchedView(const Ref<UIView>& view) const {
  for (auto v = view; v && !is<UIControl>(v) && !is<UIScrollView>(v); v = v->superview())
    if (auto cell = as<ListCell>(v); cell && placeOf(cell)) return cell;
  return {};
}
void ListView::setHighlightedCell(const Ref<ListCell>& cell) {
  if (cell && !shouldHighlight(placeOf(cell))) return;
  auto former = highlightedCell_.get();
  if (former == cell) return;
  highlightedCell_ = cell;
  if (former) former->setHighlightedAnimated(false, true);
  if (cell) cell->setHighlightedAnimated(true, false);
}
void ListView::selectTappedCell(const Ref<ListCell>& cell) {
  KeepAlive alive(this);
  auto place = placeOf(cell);
  if (!place) return void(willSelect(place));  // a tap beside the items
  setHighlightedCell(cell);
  auto chosen = willSelect(place);
  if (!hasItem(chosen)) return setHighlightedCell(nullptr);
  setSelectedItem(chosen, false);
  setHighlightedCell(nullptr);
  didSelect(chosen);
}
void ListView::setSelectedItem(ListPlace place, bool animated) {
  auto former = std::exchange(selectedItem_, place);
  if (former == place) return;
  if (auto cell = cellAt(former)) cell->setSelectedAnimated(false, animated);
  if (auto cell = cellAt(place)) cell->setSelectedAnimated(true, animated);
}
