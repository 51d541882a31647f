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
// Sets a flag until the end of the scope.
class BusyScope {
 public:
  explicit BusyScope(bool& flag) : flag_(flag), previous_(std::exchange(flag, true)) {}
  ~BusyScope() { flag_ = previous_; }

 private:
  bool &flag_, previous_;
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
  // Removing a cell below may end text editing, and that may update the list: such an update is ignored.
  isLoaded_ = false;
  setHighlightedCell(nullptr);
  selectedItem_ = {};
  {
    BusyScope busy(isBusy_);
    auto oldCells = std::exchange(cells_, {});
    for (auto old = oldCells.rbegin(); old != oldCells.rend(); ++old)
      recycleCell(old->second, old->first);  // in reverse order, so that each item gets its previous cell again
    isLoaded_ = hasDataSource();
    counts_ = isLoaded_ ? countItems() : Counts();
  }
  recalculateLayout();
}
void ListView::recalculateLayout() {
  {
    BusyScope busy(isBusy_);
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
bool ListView::hasItem(ItemIndex place) {
  auto& counts = loadedCounts();
  return place && place.section < int64_t(counts.size()) && place.item < counts[size_t(place.section)];
}

// ---- visible cells

void ListView::layoutSubviews() {
  UIScrollView::layoutSubviews();
  if (isDragging()) setHighlightedCell(nullptr);  // the finger that touched the cell is scrolling now
  if (isBusy_ || openUpdates_) return;            // the list is laid out again afterwards
  // The data source is a weak reference and may have been destroyed.
  if (!isLoaded_ || needsReload_ || !hasDataSource())
    loadItems();
  else if (!isLayoutValidFor(layoutBoundsSize_))
    recalculateLayout();
  // When the list changes its size, autoresizing also changes the frames of its cells. So they are set again.
  if (auto size = bounds().size; std::exchange(lastLayoutSize_, size) != size) needsCellPlacement_ = true;
  updateVisibleCells();
  layOutSupplementaryViews(nullptr);
}

void ListView::updateVisibleCells() {
  BusyScope busy(isBusy_);
  auto items = itemsIn(visibleAreaOf(*this));
  removeCellsExcept(items, [&](const Ref<ListCell>& cell, ItemIndex place) { recycleCell(cell, place); });
  if (std::exchange(needsCellPlacement_, false))
    for (auto& [place, cell] : cells_) cell->applyAppearance(appearanceOf(place));
  for (auto place : items)
    if (!cells_.count(place)) addCellFor(place);
}
void ListView::removeCellsExcept(const std::vector<ItemIndex>& items, CellHandler handleRemoved) {
  for (auto next = cells_.begin(); next != cells_.end();) {
    auto [place, cell] = *next;
    bool isKept = std::binary_search(items.begin(), items.end(), place) || mustKeepCell(cell, place);
    next = isKept ? std::next(next) : cells_.erase(next);
    if (!isKept) handleRemoved(cell, place);
  }
}

[[noreturn]] static void throwInvalidCell(const std::string& problem, ItemIndex place) {
  throw NSException(NSInternalInconsistencyException, "The data source gives " + problem + " for item " +
                                                          std::to_string(place.item) + " of section " +
                                                          std::to_string(place.section));
}
Ref<ListCell> ListView::addCellFor(ItemIndex place) {
  Ref<ListCell> cell;
  UIView::performWithoutAnimation([&] {
    cell = requestCell(place);
    if (!cell) throwInvalidCell("no cell", place);
    if (indexOf(cell)) throwInvalidCell("the cell of another one", place);
    cells_[place] = cell;
    cell->setDisappearing(false);
    cell->applyAppearance(appearanceOf(place));
    if (cell->selected() != (place == selectedItem_)) cell->setSelectedAnimated(place == selectedItem_, false);
    willShowCell(cell, place);
    insertSubviewAtIndex(cell, lowestCellIndex());
    cell->layoutIfNeeded();  // otherwise a surrounding animation would make the new cell's text slide into its place
  });
  return cell;
}
void ListView::recycleCell(const Ref<ListCell>& cell, ItemIndex place) {
  if (cell->superview() == this) cell->removeFromSuperview();
  cell->layer()->removeAllAnimations();
  reusableCells_.storeCell(cell);
  didHideCell(cell, place);
}

bool ListView::containsFirstResponder(const Ref<ListCell>& cell) const {
  auto firstResponder = window() ? as<UIView>(window()->firstResponder()) : nullptr;
  return firstResponder && firstResponder->isDescendantOfView(cell);
}

std::vector<ItemIndex> ListView::visibleItems() const {
  std::vector<ItemIndex> places;
  for (auto& [place, cell] : cells_)
    if (CGRectIntersectsRect(cell->frame(), bounds())) places.push_back(place);
  return places;
}
Array ListView::arrayOfVisibleCells() const {
  std::vector<Object> cells;
  for (auto place : visibleItems()) cells.push_back(cellAt(place));
  return make<NSArray>(std::move(cells));
}
Array ListView::indexPathsOf(const std::vector<ItemIndex>& places) {
  std::vector<Object> paths;
  for (auto place : places) paths.push_back(place.path());
  return make<NSArray>(std::move(paths));
}
Ref<ListCell> ListView::cellAt(ItemIndex place) const {
  auto found = cells_.find(place);
  return found == cells_.end() ? nullptr : found->second;
}
ItemIndex ListView::indexOf(const Ref<ListCell>& cell) const {
  auto found = std::find_if(cells_.begin(), cells_.end(), [&](auto& each) { return each.second == cell; });
  return found == cells_.end() ? ItemIndex() : found->first;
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

void ListView::moveItem(ItemIndex from, ItemIndex to) {
  auto newCounts = counts_;
  --newCounts[size_t(from.section)];
  ++newCounts[size_t(to.section)];
  ListUpdate update;
  update.moveItem(from, to);
  update.validate(counts_, newCounts);
  counts_ = newCounts;
  moveCellsToNewIndexes(update);
}

// Assigns the selection and the existing cells to the new places of their items. Returns the cells of deleted items.
std::vector<ListView::DisappearingCell> ListView::moveCellsToNewIndexes(const ListUpdate& update) {
  std::vector<DisappearingCell> disappearing;
  selectedItem_ = update.newIndex(selectedItem_);
  for (auto& [before, cell] : std::exchange(cells_, {}))
    if (auto place = update.newIndex(before))
      cells_[place] = cell;
    else
      disappearing.push_back({cell, before, {}});
  return disappearing;
}

void ListView::applyUpdate(const ListUpdate& recorded) {
  struct ReloadOnFailure {  // reloads everything if the update throws
    ListView& list;
    bool isComplete = false;
    ~ReloadOnFailure() {
      if (!isComplete) list.setNeedsReload();
    }
  } guard{*this};
  auto update = recorded;
  auto newCounts = countItems();
  update.validate(counts_, newCounts);
  counts_ = newCounts;
  auto disappearing = std::make_shared<std::vector<DisappearingCell>>(moveCellsToNewIndexes(update));
  prepareLayoutForUpdate(update);
  {
    BusyScope busy(isBusy_);
    layoutBoundsSize_ = bounds().size;
    calculateLayout();
  }
  for (auto& each : *disappearing) each.appearance = finalAppearance(update, each.index, {});

  constexpr double duration = 0.3;
  bool animated =
      window() && UIView::areAnimationsEnabled() && !CATransaction::disableActions() && shouldAnimate(update);
  auto changes = [&] { moveCells(update, *disappearing, animated); };
  auto finish = [list = Weak<ListView>(this), disappearing](bool) {
    auto self = list.get();
    for (auto& each : *disappearing)
      if (self && !self->indexOf(each.cell)) self->recycleCell(each.cell, each.index);
  };
  if (animated) {
    UIView::animateWithDurationAnimationsCompletion(duration, changes, finish);
  } else {
    UIView::performWithoutAnimation(changes);
    finish(true);
  }
  didApplyUpdate();
  guard.isComplete = true;
}

void ListView::moveCells(const ListUpdate& update, std::vector<DisappearingCell>& disappearing, bool animated) {
  setContentSize(calculatedContentSize());
  if (window()) {
    BusyScope busy(isBusy_);
    auto items = itemsIn(bounds());
    removeCellsExcept(items, [&](const Ref<ListCell>& cell, ItemIndex place) {
      disappearing.push_back({cell, place, finalAppearance(update, update.oldIndex(place), place)});
    });
    for (auto place : items) {
      if (cells_.count(place)) continue;
      auto cell = addCellFor(place);
      if (animated)
        UIView::performWithoutAnimation(
            [&] { cell->applyAppearance(initialAppearance(update, update.oldIndex(place), place)); });
    }
  }
  auto moveCell = [](ListCell& cell, const CellAppearance& appearance) {
    bool isResized = cell.frame().size != appearance.frame.size;
    cell.applyAppearance(appearance);
    if (isResized) cell.layoutIfNeeded();
  };
  {
    // Laying out a cell may cause another change of the list, which then waits until this one is complete.
    BusyScope busy(isBusy_);
    for (auto& [place, cell] : cells_) moveCell(*cell, appearanceOf(place));
    for (auto& each : disappearing) {
      each.cell->setDisappearing(true);
      moveCell(*each.cell, each.appearance);
    }
  }
  if (window()) layOutSupplementaryViews(&update);
}

// ---- selection

Ref<ListCell> ListView::cellForTouchedView(const Ref<UIView>& view) const {
  for (auto v = view; v && !is<UIControl>(v) && !is<UIScrollView>(v); v = v->superview())
    if (auto cell = as<ListCell>(v); cell && indexOf(cell)) return cell;
  return {};
}
void ListView::setHighlightedCell(const Ref<ListCell>& cell) {
  if (cell && !shouldHighlight(indexOf(cell))) return;
  auto previous = highlightedCell_.get();
  if (previous == cell) return;
  highlightedCell_ = cell;
  if (previous) previous->setHighlightedAnimated(false, true);
  if (cell) cell->setHighlightedAnimated(true, false);
}
void ListView::selectTappedCell(const Ref<ListCell>& cell) {
  KeepAlive alive(this);
  auto place = indexOf(cell);
  if (!place) return void(willSelect(place));  // the tap hit no item, but a table may have to hide a Delete button
  setHighlightedCell(cell);
  auto selected = willSelect(place);
  if (!hasItem(selected)) return setHighlightedCell(nullptr);
  setSelectedItem(selected, false);
  setHighlightedCell(nullptr);
  didSelect(selected);
}
void ListView::setSelectedItem(ItemIndex place, bool animated) {
  auto previous = std::exchange(selectedItem_, place);
  if (previous == place) return;
  if (auto cell = cellAt(previous)) cell->setSelectedAnimated(false, animated);
  if (auto cell = cellAt(place)) cell->setSelectedAnimated(true, animated);
}
