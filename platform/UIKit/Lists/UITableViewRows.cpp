// The part of UITableView that deals with single rows: their positions and cells, the selection, and scrolling to them.
#include <algorithm>

#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Lists/UITableView.h"
#include "platform/UIKit/Lists/UITableViewCell.h"

// ---- positions

int64_t UITableView::numberOfSections() { return int64_t(loadedCounts().size()); }
int64_t UITableView::numberOfRowsInSection(int64_t section) {
  auto& itemCounts = loadedCounts();
  return section >= 0 && section < int64_t(itemCounts.size()) ? itemCounts[size_t(section)] : 0;
}
CGRect UITableView::rectForRowAtIndexPath(const IndexPath& path) {
  auto index = ItemIndex::of(path);
  return hasItem(index) ? rowFrame(rows_, index) : CGRect();
}
CGRect UITableView::rectForHeaderInSection(int64_t section) {
  return loadedCounts(), fullWidthFrame(rows_.header(section));
}
CGRect UITableView::rectForFooterInSection(int64_t section) {
  return loadedCounts(), fullWidthFrame(rows_.footer(section));
}
IndexPath UITableView::indexPathForRowAtPoint(CGPoint point) {
  loadedCounts();
  auto indexes = itemsIn({point, {1, 1}});
  return indexes.empty() ? nullptr : indexes.front().path();
}

// ---- cells

Array UITableView::visibleCells() const { return arrayOfVisibleCells(); }
Array UITableView::indexPathsForVisibleRows() const { return indexPathsOf(visibleItems()); }
Ref<UITableViewCell> UITableView::cellForRowAtIndexPath(const IndexPath& path) const {
  return as<UITableViewCell>(cellAt(ItemIndex::of(path)));
}
IndexPath UITableView::indexPathForCell(const Ref<UITableViewCell>& cell) const {
  return ListView::indexOf(cell).path();
}
Ref<UITableViewCell> UITableView::dequeueReusableCellWithIdentifier(const String& identifier) {
  return as<UITableViewCell>(reusableCells_.dequeueCell(identifier));
}
void UITableView::registerClassForCellReuseIdentifier(Class& c, const String& identifier) {
  if (!c.isKindOf(UITableViewCell::theClass()))
    return assertionFailure(c.name() + " isn't a subclass of UITableViewCell");
  reusableCells_.setFactory(identifier, [&c] { return as<ListCell>(c.create()); });
}

// ---- selection

IndexPath UITableView::indexPathForSelectedRow() const { return selectedItem().path(); }
void UITableView::selectRowAtIndexPathAnimatedScrollPosition(const IndexPath& path, bool animated,
                                                             UITableViewScrollPosition to) {
  auto index = ItemIndex::of(path);
  if (index && !hasItem(index)) return;
  setSelectedItem(index, animated);
  if (index && to != UITableViewScrollPositionNone) scrollToRowAtIndexPathAtScrollPositionAnimated(path, to, animated);
}
void UITableView::deselectRowAtIndexPathAnimated(const IndexPath& path, bool animated) {
  if (path && ItemIndex::of(path) == selectedItem()) setSelectedItem({}, animated);
}
ItemIndex UITableView::willSelect(ItemIndex index) {
  if (auto confirmingCell = confirmingCell_.get(); confirmingCell && ListView::indexOf(confirmingCell))
    return setCellConfirmingDeletion(nullptr), ItemIndex();
  if (editing_ || !index) return {};
  auto delegate = delegate_.get();
  return delegate ? ItemIndex::of(delegate->tableViewWillSelectRowAtIndexPath(this, index.path())) : index;
}
void UITableView::didSelect(ItemIndex index) {
  if (auto delegate = delegate_.get()) delegate->tableViewDidSelectRowAtIndexPath(this, index.path());
}
void UITableView::handleAccessoryTap(const Ref<UITableViewCell>& cell) {
  auto path = indexPathForCell(cell);
  if (auto delegate = delegate_.get(); delegate && path)
    delegate->tableViewAccessoryButtonTappedForRowWithIndexPath(this, path);
}

void UITableView::scrollToRowAtIndexPathAtScrollPositionAnimated(const IndexPath& path,
                                                                 UITableViewScrollPosition position, bool animated) {
  if (!hasItem(ItemIndex::of(path))) return;
  auto row = rectForRowAtIndexPath(path), visible = UIEdgeInsetsInsetRect(bounds(), contentInset());
  // In a plain table, the section's header stays at the top and would cover the row.
  CGFloat headerHeight = style_ == UITableViewStylePlain ? rows_.header(path->section()).height : 0;
  CGFloat freeHeight = visible.size.height - row.size.height;
  if (position == UITableViewScrollPositionNone) {
    bool isAbove = row.origin.y - headerHeight < visible.origin.y;
    bool isVisible = !isAbove && CGRectGetMaxY(row) <= CGRectGetMaxY(visible);
    // The delegate expects to be notified about the end of an animation, even if nothing moves.
    if (isVisible && animated) setContentOffsetAnimated(bounds().origin, true);
    if (isVisible) return;
    position = isAbove || freeHeight < headerHeight ? UITableViewScrollPositionTop : UITableViewScrollPositionBottom;
  }
  CGFloat above = freeHeight;
  if (position == UITableViewScrollPositionTop) above = headerHeight;
  if (position == UITableViewScrollPositionMiddle) above = std::max(freeHeight / 2, std::min(headerHeight, freeHeight));
  auto offset = limits().clamp({bounds().origin.x, row.origin.y - above - contentInset().top});
  setContentOffsetAnimated({bounds().origin.x, offset.y}, animated);
}
