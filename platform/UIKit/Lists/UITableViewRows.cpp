// What callers ask a table for: places, cells and the selection.
#include <algorithm>

#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Lists/UITableView.h"
#include "platform/UIKit/Lists/UITableViewCell.h"

// ---- places

int64_t UITableView::numberOfSections() { return int64_t(loadedCounts().size()); }
int64_t UITableView::numberOfRowsInSection(int64_t section) {
  auto& all = loadedCounts();
  return section >= 0 && section < int64_t(all.size()) ? all[size_t(section)] : 0;
}
CGRect UITableView::rectForRowAtIndexPath(const IndexPath& path) {
  auto place = ListPlace::of(path);
  return hasItem(place) ? rowFrame(rows_, place) : CGRect();
}
CGRect UITableView::rectForHeaderInSection(int64_t section) {
  return loadedCounts(), fullWidthFrame(rows_.header(section));
}
CGRect UITableView::rectForFooterInSection(int64_t section) {
  return loadedCounts(), fullWidthFrame(rows_.footer(section));
}
IndexPath UITableView::indexPathForRowAtPoint(CGPoint point) {
  loadedCounts();
  auto places = itemsIn({point, {1, 1}});
  return places.empty() ? nullptr : places.front().path();
}

// ---- cells

Array UITableView::visibleCells() const { return arrayOfVisibleCells(); }
Array UITableView::indexPathsForVisibleRows() const { return indexPathsOf(visibleItems()); }
Ref<UITableViewCell> UITableView::cellForRowAtIndexPath(const IndexPath& path) const {
  return as<UITableViewCell>(cellAt(ListPlace::of(path)));
}
IndexPath UITableView::indexPathForCell(const Ref<UITableViewCell>& cell) const {
  return ListView::placeOf(cell).path();
}
Ref<UITableViewCell> UITableView::dequeueReusableCellWithIdentifier(const String& identifier) {
  return as<UITableViewCell>(reusableCells_.dequeueCell(identifier));
}
void UITableView::registerClassForCellReuseIdentifier(Class& c, const String& identifier) {
  if (!c.isKindOf(UITableViewCell::theClass())) return assertionFailure(c.name() + " is no class of table cells");
  reusableCells_.setFactory(identifier, [&c] { return as<ListCell>(c.create()); });
}

// ---- the selection

IndexPath UITableView::indexPathForSelectedRow() const { return selectedItem().path(); }
void UITableView::selectRowAtIndexPathAnimatedScrollPosition(const IndexPath& path, bool animated,
                                                             UITableViewScrollPosition to) {
  auto place = ListPlace::of(path);
  if (place && !hasItem(place)) return;
  setSelectedItem(place, animated);
  if (place && to != UITableViewScrollPositionNone) scrollToRowAtIndexPathAtScrollPositionAnimated(path, to, animated);
}
void UITableView::deselectRowAtIndexPathAnimated(const IndexPath& path, bool animated) {
  if (path && ListPlace::of(path) == selectedItem()) setSelectedItem({}, animated);
}
ListPlace UITableView::willSelect(ListPlace place) {
  if (auto open = confirmingCell_.get(); open && ListView::placeOf(open))
    return setCellConfirmingDeletion(nullptr), ListPlace();
  if (editing_ || !place) return {};
  auto told = delegate_.get();
  return told ? ListPlace::of(told->tableViewWillSelectRowAtIndexPath(this, place.path())) : place;
}
void UITableView::didSelect(ListPlace place) {
  if (auto told = delegate_.get()) told->tableViewDidSelectRowAtIndexPath(this, place.path());
}
void UITableView::handleAccessoryTap(const Ref<UITableViewCell>& cell) {
  auto path = indexPathForCell(cell);
  if (auto told = delegate_.get(); told && path) told->tableViewAccessoryButtonTappedForRowWithIndexPath(this, path);
}

void UITableView::scrollToRowAtIndexPathAtScrollPositionAnimated(const IndexPath& path, UITableViewScrollPosition to,
                                                                 bool animated) {
  if (!hasItem(ListPlace::of(path))) return;
  auto row = rectForRowAtIndexPath(path), room = UIEdgeInsetsInsetRect(bounds(), contentInset());
  CGFloat header = style_ == UITableViewStylePlain ? rows_.header(path->section()).height : 0;  // it covers that much
  CGFloat spare = room.size.height - row.size.height;
  if (to == UITableViewScrollPositionNone) {
    bool isAbove = row.origin.y - header < room.origin.y;
    bool isInSight = !isAbove && CGRectGetMaxY(row) <= CGRectGetMaxY(room);
    if (isInSight && animated) setContentOffsetAnimated(bounds().origin, true);  // whose end is told all the same
    if (isInSight) return;
    to = isAbove || spare < 0 ? UITableViewScrollPositionTop : UITableViewScrollPositionBottom;
  }
  CGFloat above = to == UITableViewScrollPositionTop      ? header
                  : to == UITableViewScrollPositionMiddle ? spare / 2
                                                          : spare;
  auto offset = limits().clamp({bounds().origin.x, row.origin.y - above - contentInset().top});
  setContentOffsetAnimated({bounds().origin.x, offset.y}, animated);
}
