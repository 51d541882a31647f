// What callers ask a collection view for: cells and the selection.
#include <algorithm>

#include "platform/Runtime/Log.h"
#include "platform/Runtime/NSException.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Lists/UICollectionView.h"

int64_t UICollectionView::numberOfItemsInSection(int64_t section) {
  auto& all = loadedCounts();
  return section >= 0 && section < int64_t(all.size()) ? all[size_t(section)] : 0;
}

// ---- cells

void UICollectionView::registerClassForCellWithReuseIdentifier(Class& c, const String& identifier) {
  if (!c.isKindOf(UICollectionViewCell::theClass())) return assertionFailure(c.name() + " is no class of items");
  reusableCells_.setFactory(identifier, [&c] { return as<ListCell>(c.create()); });
}
void UICollectionView::registerMakerForCellWithReuseIdentifier(const std::function<Ref<UICollectionViewCell>()>& maker,
                                                               const String& identifier) {
  reusableCells_.setFactory(identifier, maker);
}
Ref<UICollectionViewCell> UICollectionView::dequeueReusableCellWithReuseIdentifierForIndexPath(const String& identifier,
                                                                                               const IndexPath&) {
  if (auto cell = as<UICollectionViewCell>(reusableCells_.dequeueCell(identifier))) return cell;
  throw NSException(NSInternalInconsistencyException,
                    "No cell is registered for \"" + (identifier ? identifier->utf8() : "") + "\"");
}

Ref<ListCell> UICollectionView::requestCell(ListPlace place) {
  return dataSource()->collectionViewCellForItemAtIndexPath(this, place.path());
}
void UICollectionView::didHideCell(const Ref<ListCell>& cell, ListPlace place) {
  if (auto told = delegate_.get())
    told->collectionViewDidEndDisplayingCellForItemAtIndexPath(this, as<UICollectionViewCell>(cell), place.path());
}

Array UICollectionView::visibleCells() const { return arrayOfVisibleCells(); }
Array UICollectionView::indexPathsForVisibleItems() const { return indexPathsOf(visibleItems()); }
Ref<UICollectionViewCell> UICollectionView::cellForItemAtIndexPath(const IndexPath& path) const {
  return as<UICollectionViewCell>(cellAt(ListPlace::of(path)));
}
IndexPath UICollectionView::indexPathForCell(const Ref<UICollectionViewCell>& cell) const {
  return placeOf(cell).path();
}

// ---- the selection

Array UICollectionView::indexPathsForSelectedItems() const {
  return indexPathsOf(selectedItem() ? std::vector{selectedItem()} : std::vector<ListPlace>());
}
void UICollectionView::selectItemAtIndexPathAnimatedScrollPosition(const IndexPath& path, bool animated,
                                                                   uint64_t position) {
  auto place = ListPlace::of(path);
  if (place && !hasItem(place)) return;
  setSelectedItem(place, animated);
  if (place && position) scrollToItemAtIndexPathAtScrollPositionAnimated(path, position, animated);
}
void UICollectionView::deselectItemAtIndexPathAnimated(const IndexPath& path, bool animated) {
  if (path && ListPlace::of(path) == selectedItem()) setSelectedItem({}, animated);
}

bool UICollectionView::shouldHighlight(ListPlace place) {
  auto told = delegate_.get();
  return !told || told->collectionViewShouldHighlightItemAtIndexPath(this, place.path());
}
ListPlace UICollectionView::willSelect(ListPlace place) {
  if (!place) return {};
  previousSelection_ = selectedItem();
  auto told = delegate_.get();
  return !told || told->collectionViewShouldSelectItemAtIndexPath(this, place.path()) ? place : ListPlace();
}
void UICollectionView::didSelect(ListPlace place) {
  auto told = delegate_.get();
  if (!told) return;
  if (auto former = std::exchange(previousSelection_, {}); former && former != place)
    told->collectionViewDidDeselectItemAtIndexPath(this, former.path());
  told->collectionViewDidSelectItemAtIndexPath(this, place.path());
}

// ---- scrolling

// Where a view begins that shows an item at its begin, in its middle or at its end. Otherwise it moves no further than
// needed.
static CGFloat offsetFor(CGFloat at, CGFloat room, CGFloat item, CGFloat length, uint64_t place) {
  if (place & 1) return item;
  if (place & 2) return item + (length - room) / 2;
  if (place & 4) return item + length - room;
  return item < at || length > room ? item : std::max(at, item + length - room);
}
void UICollectionView::scrollToItemAtIndexPathAtScrollPositionAnimated(const IndexPath& path, uint64_t position,
                                                                       bool animated) {
  if (!hasItem(ListPlace::of(path))) return;
  auto item = appearanceOf(ListPlace::of(path)).frame, room = UIEdgeInsetsInsetRect(bounds(), contentInset());
  CGFloat x = offsetFor(room.origin.x, room.size.width, item.origin.x, item.size.width, position >> 3 & 7);
  CGFloat y = offsetFor(room.origin.y, room.size.height, item.origin.y, item.size.height, position & 7);
  setContentOffsetAnimated(limits().clamp({x - contentInset().left, y - contentInset().top}), animated);
}
