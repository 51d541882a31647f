// The part of UICollectionView that deals with single items: their cells, the selection, and scrolling to them.
#include <algorithm>

#include "platform/Runtime/Log.h"
#include "platform/Runtime/NSException.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Lists/UICollectionView.h"

int64_t UICollectionView::numberOfItemsInSection(int64_t section) {
  // A section that doesn't exist has 0 items, so callers needn't check the range first.
  auto& itemCounts = loadedCounts();
  return section >= 0 && section < int64_t(itemCounts.size()) ? itemCounts[size_t(section)] : 0;
}

// ---- cells

void UICollectionView::registerClassForCellWithReuseIdentifier(Class& c, const String& identifier) {
  if (!c.isKindOf(UICollectionViewCell::theClass()))
    return assertionFailure(c.name() + " isn't a subclass of UICollectionViewCell");
  // The function holds a reference to `c`, so the class object has to live as long as the
  // registration.
  reusableCells_.setFactory(identifier, [&c] { return as<ListCell>(c.create()); });
}
void UICollectionView::registerMakerForCellWithReuseIdentifier(const std::function<Ref<UICollectionViewCell>()>& maker,
                                                               const String& identifier) {
  reusableCells_.setFactory(identifier, maker);
}
Ref<UICollectionViewCell> UICollectionView::dequeueReusableCellWithReuseIdentifierForIndexPath(const String& identifier,
                                                                                               const IndexPath&) {
  // The index path isn't used. The caller never receives null: without a cell for the identifier,
  // this throws.
  if (auto cell = as<UICollectionViewCell>(reusableCells_.dequeueCell(identifier))) return cell;
  throw NSException(NSInternalInconsistencyException,
                    "No cell is registered for \"" + (identifier ? identifier->utf8() : "") + "\"");
}

Ref<ListCell> UICollectionView::requestCell(ItemIndex index) {
  return dataSource()->collectionViewCellForItemAtIndexPath(this, index.path());
}
void UICollectionView::didHideCell(const Ref<ListCell>& cell, ItemIndex index) {
  if (auto delegate = delegate_.get())
    delegate->collectionViewDidEndDisplayingCellForItemAtIndexPath(this, as<UICollectionViewCell>(cell), index.path());
}

Array UICollectionView::visibleCells() const { return arrayOfVisibleCells(); }
Array UICollectionView::indexPathsForVisibleItems() const { return indexPathsOf(visibleItems()); }
Ref<UICollectionViewCell> UICollectionView::cellForItemAtIndexPath(const IndexPath& path) const {
  return as<UICollectionViewCell>(cellAt(ItemIndex::of(path)));
}
IndexPath UICollectionView::indexPathForCell(const Ref<UICollectionViewCell>& cell) const {
  return indexOf(cell).path();
}

// ---- selection

Array UICollectionView::indexPathsForSelectedItems() const {
  // At most one item is selected, so the array has one element or none.
  return indexPathsOf(selectedItem() ? std::vector{selectedItem()} : std::vector<ItemIndex>());
}
void UICollectionView::selectItemAtIndexPathAnimatedScrollPosition(const IndexPath& path, bool animated,
                                                                   uint64_t position) {
  auto index = ItemIndex::of(path);
  // A null path passes this check and clears the selection. The path of an item that doesn't exist
  // changes nothing.
  if (index && !hasItem(index)) return;
  setSelectedItem(index, animated);
  // A position of 0 means no scrolling here, whereas the scroll function itself would still bring
  // the item into view.
  if (index && position) scrollToItemAtIndexPathAtScrollPositionAnimated(path, position, animated);
}
void UICollectionView::deselectItemAtIndexPathAnimated(const IndexPath& path, bool animated) {
  // Paths of items that aren't selected leave the selection alone.
  if (path && ItemIndex::of(path) == selectedItem()) setSelectedItem({}, animated);
}

bool UICollectionView::shouldHighlight(ItemIndex index) {
  auto delegate = delegate_.get();
  return !delegate || delegate->collectionViewShouldHighlightItemAtIndexPath(this, index.path());
}
ItemIndex UICollectionView::willSelect(ItemIndex index) {
  if (!index) return {};
  // Remembered for `didSelect`, which reports the deselection and can no longer rely on the
  // current selection for it. A null result below refuses the selection.
  previousSelection_ = selectedItem();
  auto delegate = delegate_.get();
  return !delegate || delegate->collectionViewShouldSelectItemAtIndexPath(this, index.path()) ? index : ItemIndex();
}
void UICollectionView::didSelect(ItemIndex index) {
  auto delegate = delegate_.get();
  if (!delegate) return;
  // Taking the value out ensures that a deselection is reported only once. It comes before the new
  // selection, and selecting the same item again doesn't report one.
  if (auto previous = std::exchange(previousSelection_, {}); previous && previous != index)
    delegate->collectionViewDidDeselectItemAtIndexPath(this, previous.path());
  delegate->collectionViewDidSelectItemAtIndexPath(this, index.path());
}

// ---- scrolling

// Returns the scroll offset that shows an item at the start, in the middle or at the end of the visible area, depending
// on `position`. If `position` is 0, the list scrolls only as far as necessary.
static CGFloat scrollOffsetFor(CGFloat visibleStart, CGFloat visibleLength, CGFloat itemStart, CGFloat itemLength,
                               uint64_t position) {
  // If several bits are set, the first match wins: start, then middle, then end.
  if (position & 1) return itemStart;
  // For an item of 100 at 1000 and a visible length of 400, the result is 1000 - 150 = 850.
  if (position & 2) return itemStart + (itemLength - visibleLength) / 2;
  if (position & 4) return itemStart + itemLength - visibleLength;
  // With 0 to 400 visible, an item from 380 to 480 gives 80, just enough to show its end. One from
  // 100 to 200 gives 0, so nothing moves. An item longer than the visible area is shown from its
  // start.
  return itemStart < visibleStart || itemLength > visibleLength
             ? itemStart
             : std::max(visibleStart, itemStart + itemLength - visibleLength);
}
void UICollectionView::scrollToItemAtIndexPathAtScrollPositionAnimated(const IndexPath& path, uint64_t position,
                                                                       bool animated) {
  if (!hasItem(ItemIndex::of(path))) return;
  // The area covered by the content inset doesn't count as visible, so items aren't placed beneath
  // it.
  auto item = appearanceOf(ItemIndex::of(path)).frame, visible = UIEdgeInsetsInsetRect(bounds(), contentInset());
  // The horizontal flags are the vertical ones shifted by three bits: 8, 16 and 32 become 1, 2 and
  // 4.
  CGFloat x = scrollOffsetFor(visible.origin.x, visible.size.width, item.origin.x, item.size.width, position >> 3 & 7);
  CGFloat y = scrollOffsetFor(visible.origin.y, visible.size.height, item.origin.y, item.size.height, position & 7);
  // The inset is subtracted to turn the start of the visible area back into a scroll offset. An
  // item at 500 with a top inset of 64 gives 436. Clamping keeps the offset within the scroll
  // limits, so items near the ends may not reach the requested position.
  setContentOffsetAnimated(limits().clamp({x - contentInset().left, y - contentInset().top}), animated);
}
