#include "platform/UIKit/Lists/ListView.h"

#include <algorithm>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/CoreAnimation/CATransaction.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/NSException.h"
#include "platform/Runtime/Values/NSArray.h"
#include "platform/UIKit/Controls/UIControl.h"
#include "platform/UIKit/Lists/ChoosingGestureRecognizer.h"
#include "platform/UIKit/Lists/VisibleArea.h"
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
  // Removing a cell below may end text editing, and that may update the list. Such an update is ignored while
  // `isLoaded_` is false.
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
bool ListView::hasItem(ItemIndex index) {
  auto& counts = loadedCounts();
  return index && index.section < int64_t(counts.size()) && index.item < counts[size_t(index.section)];
}

// ---- visible cells

void ListView::layoutSubviews() {
  UIScrollView::layoutSubviews();
  if (isDragging()) setHighlightedCell(nullptr);  // the finger that touched the cell is scrolling now
  if (isBusy_ || openUpdates_) return;            // the list is laid out again afterwards
  // If the data source has been destroyed, loadItems() empties the list.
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
  removeCellsExcept(items, [&](const Ref<ListCell>& cell, ItemIndex index) { recycleCell(cell, index); });
  if (std::exchange(needsCellPlacement_, false))
    for (auto& [index, cell] : cells_) cell->applyAppearance(appearanceOf(index));
  for (auto index : items)
    if (!cells_.count(index)) addCellFor(index);
}
void ListView::removeCellsExcept(const std::vector<ItemIndex>& items, CellHandler handleRemoved) {
  for (auto next = cells_.begin(); next != cells_.end();) {
    auto [index, cell] = *next;
    bool isKept = std::binary_search(items.begin(), items.end(), index) || mustKeepCell(cell, index);
    next = isKept ? std::next(next) : cells_.erase(next);
    if (!isKept) handleRemoved(cell, index);
  }
}

[[noreturn]] static void throwInvalidCell(const std::string& problem, ItemIndex index) {
  throw NSException(NSInternalInconsistencyException, "The data source returns " + problem + " for item " +
                                                          std::to_string(index.item) + " of section " +
                                                          std::to_string(index.section));
}
Ref<ListCell> ListView::addCellFor(ItemIndex index) {
  Ref<ListCell> cell;
  UIView::performWithoutAnimation([&] {
    cell = requestCell(index);
    if (!cell) throwInvalidCell("no cell", index);
    if (indexOf(cell)) throwInvalidCell("the cell of another item", index);
    cells_[index] = cell;
    cell->setDisappearing(false);
    cell->applyAppearance(appearanceOf(index));
    if (cell->selected() != (index == selectedItem_)) cell->setSelectedAnimated(index == selectedItem_, false);
    willShowCell(cell, index);
    insertSubviewAtIndex(cell, lowestCellIndex());
    cell->layoutIfNeeded();  // otherwise a surrounding animation would make the new cell's text slide into its place
  });
  return cell;
}
void ListView::recycleCell(const Ref<ListCell>& cell, ItemIndex index) {
  if (cell->superview() == this) cell->removeFromSuperview();
  cell->layer()->removeAllAnimations();
  reusableCells_.storeCell(cell);
  didHideCell(cell, index);
}

bool ListView::containsFirstResponder(const Ref<ListCell>& cell) const {
  auto firstResponder = window() ? as<UIView>(window()->firstResponder()) : nullptr;
  return firstResponder && firstResponder->isDescendantOfView(cell);
}

std::vector<ItemIndex> ListView::visibleItems() const {
  std::vector<ItemIndex> indexes;
  for (auto& [index, cell] : cells_)
    if (CGRectIntersectsRect(cell->frame(), bounds())) indexes.push_back(index);
  return indexes;
}
Array ListView::arrayOfVisibleCells() const {
  std::vector<Object> cells;
  for (auto index : visibleItems()) cells.push_back(cellAt(index));
  return make<NSArray>(std::move(cells));
}
Array ListView::indexPathsOf(const std::vector<ItemIndex>& indexes) {
  std::vector<Object> paths;
  for (auto index : indexes) paths.push_back(index.path());
  return make<NSArray>(std::move(paths));
}
Ref<ListCell> ListView::cellAt(ItemIndex index) const {
  auto found = cells_.find(index);
  return found == cells_.end() ? nullptr : found->second;
}
ItemIndex ListView::indexOf(const Ref<ListCell>& cell) const {
  auto found = std::find_if(cells_.begin(), cells_.end(), [&](auto& each) { return each.second == cell; });
  return found == cells_.end() ? ItemIndex() : found->first;
}

// ---- updates

void ListView::beginBatchUpdate() { ++openUpdates_; }
void ListView::endBatchUpdate() {
  if (!openUpdates_) return assertionFailure("endUpdates was called without beginUpdates");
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

// Assigns the selection and the existing cells to the new indexes of their items. Returns the cells of deleted items.
std::vector<ListView::DisappearingCell> ListView::moveCellsToNewIndexes(const ListUpdate& update) {
  std::vector<DisappearingCell> disappearing;
  selectedItem_ = update.newIndex(selectedItem_);
  for (auto& [before, cell] : std::exchange(cells_, {}))
    if (auto index = update.newIndex(before))
      cells_[index] = cell;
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
    removeCellsExcept(items, [&](const Ref<ListCell>& cell, ItemIndex index) {
      disappearing.push_back({cell, index, finalAppearance(update, update.oldIndex(index), index)});
    });
    for (auto index : items) {
      if (cells_.count(index)) continue;
      auto cell = addCellFor(index);
      if (animated)
        UIView::performWithoutAnimation(
            [&] { cell->applyAppearance(initialAppearance(update, update.oldIndex(index), index)); });
    }
  }
  auto moveCell = [](ListCell& cell, const CellAppearance& appearance) {
    bool isResized = cell.frame().size != appearance.frame.size;
    cell.applyAppearance(appearance);
    if (isResized) cell.layoutIfNeeded();
  };
  {
    // Laying out a cell may update the list again. While the list is busy, that only schedules a reload.
    BusyScope busy(isBusy_);
    for (auto& [index, cell] : cells_) moveCell(*cell, appearanceOf(index));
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
  auto index = indexOf(cell);
  if (!index) return void(willSelect(index));  // the tap hit no item, but a table may have to hide a Delete button
  setHighlightedCell(cell);
  auto selected = willSelect(index);
  if (!hasItem(selected)) return setHighlightedCell(nullptr);
  setSelectedItem(selected, false);
  setHighlightedCell(nullptr);
  didSelect(selected);
}
void ListView::setSelectedItem(ItemIndex index, bool animated) {
  auto previous = std::exchange(selectedItem_, index);
  if (previous == index) return;
  if (auto cell = cellAt(previous)) cell->setSelectedAnimated(false, animated);
  if (auto cell = cellAt(index)) cell->setSelectedAnimated(true, animated);
}
