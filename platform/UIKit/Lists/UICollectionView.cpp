/*
 * Connects the generic cell handling of ListView with a layout object that decides where the items
 * go. New layouts and delegates mark the layout as invalid; `calculateLayout` then prepares it and
 * stores its content size. `itemsIn` caches the appearances of the visible items, and
 * `appearanceOf` reads that cache before it asks the layout. For an update,
 * `prepareLayoutForUpdate` has to run before `calculateLayout`, which passes the stored update on
 * to the layout, and `didApplyUpdate` ends it. `initialAppearance` and `finalAppearance` supply
 * the two ends of each cell's animation.
 */
#include "platform/UIKit/Lists/UICollectionView.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "platform/Runtime/Log.h"
#include "platform/Runtime/NSException.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Lists/ReplaceSubview.h"

IMPLEMENT(UICollectionView)

void UICollectionView::init(CGRect frame) {
  ListView::init(frame);
  if (layout_) layout_->setCollectionView(this);
}
void UICollectionView::init(CGRect frame, const Ref<UICollectionViewLayout>& layout) {
  // Set first, because the other `init` connects the view only with a layout that is already
  // there.
  layout_ = layout;
  init(frame);
}

Ref<UICollectionViewDataSource> UICollectionView::dataSource() const { return dataSource_; }
void UICollectionView::setDataSource(Ref<UICollectionViewDataSource> source) {
  change("dataSource", [&] { dataSource_ = source; });
  setNeedsReload();
}
void UICollectionView::setDelegate(Ref<UIScrollViewDelegate> delegate) {
  ListView::setDelegate(delegate);
  // Kept a second time under its wider type, for the calls about items. The layout becomes invalid
  // because a flow layout asks the delegate for sizes and spacings.
  delegate_ = as<UICollectionViewDelegate>(Object(delegate));
  markLayoutInvalid();
}
Ref<UIView> UICollectionView::backgroundView() const { return backgroundView_; }
void UICollectionView::setBackgroundView(Ref<UIView> view) {
  change("backgroundView", [&] { replaceSubview(*this, backgroundView_, view, 0); });
}
void UICollectionView::layOutSupplementaryViews(const ListUpdate*) {
  // The origin of the bounds is the scroll offset. At an offset of 300, the view is moved to 300
  // too and so seems to stand still.
  if (backgroundView_) backgroundView_->setFrame(bounds());
}

// ---- layout

Ref<UICollectionViewLayout> UICollectionView::collectionViewLayout() const { return layout_; }
void UICollectionView::setCollectionViewLayout(Ref<UICollectionViewLayout> layout) {
  setCollectionViewLayoutAnimated(layout, false);
}
void UICollectionView::setCollectionViewLayoutAnimated(const Ref<UICollectionViewLayout>& layout, bool animated) {
  // Without this return, setting the same layout again would end with disconnecting it from the
  // view below.
  if (layout == layout_) return;
  auto previous = layout_;
  if (isDecelerating())
    // Stops the deceleration, which was heading for a position of the previous layout.
    setContentOffset(limits().clamp(bounds().origin));
  change("collectionViewLayout", [&] { layout_ = layout; });
  if (layout) layout->setCollectionView(this);
  markLayoutInvalid();
  // An empty batch update animates the cells to their new places. While `previousLayout_` is set,
  // `initialAppearance` takes the starting positions from it, and `prepareLayoutForUpdate` doesn't
  // announce an update to the new layout.
  if (animated && previous && layout && window() && isLoaded()) {
    previousLayout_ = previous;
    beginBatchUpdate();
    endBatchUpdate();
    previousLayout_ = nullptr;
  } else if (isLoaded()) {
    recalculateLayout();
  }
  // Disconnected only now, because the previous layout is still asked for positions during the
  // animated change.
  if (previous) previous->setCollectionView(nullptr);
  auto offset = contentOffset(), target = layout ? layout->targetContentOffsetForProposedContentOffset(offset) : offset;
  if (target != offset) setContentOffsetAnimated(target, animated);
}
void UICollectionView::markLayoutInvalid() {
  isLayoutInvalid_ = true;
  setNeedsLayout();
}
// Scrolling changes the bounds as well, so the layout can ask for a new calculation at each new
// offset. Since the checked bounds are remembered, it isn't asked twice in a row for the same
// ones. It isn't asked at all if the layout is already invalid or the size differs.
bool UICollectionView::isLayoutValidFor(CGSize layoutSize) {
  bool isNewBounds = layout_ && bounds() != lastCheckedBounds_;
  lastCheckedBounds_ = bounds();
  return !isLayoutInvalid_ && layoutSize == bounds().size &&
         !(isNewBounds && layout_->shouldInvalidateLayoutForBoundsChange(bounds()));
}

// Deletions carry index paths from before the update, insertions those from after it. The same
// path in both groups can therefore mean two different items.
static Array updateItemsOf(const ListUpdate& update) {
  std::vector<Object> items;
  for (auto index : update.deletedItems()) {
    auto item = make<UICollectionViewUpdateItem>();
    item->setUpdateAction(UICollectionUpdateActionDelete);
    item->setIndexPathBeforeUpdate(index.path());
    items.push_back(item);
  }
  for (auto index : update.insertedItems()) {
    auto item = make<UICollectionViewUpdateItem>();
    item->setUpdateAction(UICollectionUpdateActionInsert);
    item->setIndexPathAfterUpdate(index.path());
    items.push_back(item);
  }
  return make<NSArray>(std::move(items));
}
// Cached appearances belong to the old calculation and have to go first. The layout is prepared
// before it hears of the update, and its size is read last, when both steps are done.
void UICollectionView::calculateLayout() {
  appearances_.clear();
  layoutSize_ = {};
  if (layout_) {
    layout_->prepareLayout();
    if (layoutUpdate_) layout_->prepareForCollectionViewUpdates(updateItemsOf(*layoutUpdate_));
    auto size = layout_->collectionViewContentSize();
    // An infinite or undefined size is ignored, which leaves the content size at zero.
    if (std::isfinite(size.width) && std::isfinite(size.height)) layoutSize_ = size;
  }
  isLayoutInvalid_ = false;
}
// Returns nothing for missing attributes or if one of the four frame values isn't finite. Callers
// then use their own fallback.
std::optional<CellAppearance> UICollectionView::appearanceFrom(const LayoutAttributes& attributes) const {
  if (!attributes) return {};
  auto frame = attributes->frame();
  for (auto value : {frame.origin.x, frame.origin.y, frame.size.width, frame.size.height})
    if (!std::isfinite(value)) {
      logLine("a layout returns no valid frame for the item " + attributes->indexPath()->description()->utf8());
      return {};
    }
  return CellAppearance{frame, attributes->alpha(), attributes->zIndex()};
}
// A layout may return more than was asked for; the flow layout returns whole lines, for example.
// Items that don't exist or lie outside `area` are therefore dropped here. The map sorts the
// indexes and merges an item that is returned twice.
std::vector<ItemIndex> UICollectionView::itemsIn(CGRect area) {
  appearances_.clear();
  std::vector<ItemIndex> indexes;
  if (!layout_) return indexes;
  auto visible = layout_->layoutAttributesForElementsInRect(area);
  for (auto& object : *visible) {
    auto attributes = as<UICollectionViewLayoutAttributes>(object);
    auto index = ItemIndex::of(attributes->indexPath());
    auto appearance = appearanceFrom(attributes);
    if (appearance && hasItem(index) && CGRectIntersectsRect(appearance->frame, area))
      appearances_[index] = *appearance;
  }
  for (auto& [index, appearance] : appearances_) indexes.push_back(index);
  return indexes;
}
// Items outside the visible area aren't in the cache, so the layout is asked for them. Without a
// valid answer, the result is a default appearance.
CellAppearance UICollectionView::appearanceOf(ItemIndex index) const {
  if (auto known = appearances_.find(index); known != appearances_.end()) return known->second;
  auto appearance = layout_ ? appearanceFrom(layout_->layoutAttributesForItemAtIndexPath(index.path())) : std::nullopt;
  return appearance.value_or(CellAppearance());
}
CGPoint UICollectionView::restingOffset(CGPoint proposed, CGPoint velocity) {
  return layout_ ? layout_->targetContentOffsetForProposedContentOffsetWithScrollingVelocity(proposed, velocity)
                 : proposed;
}

// ---- updates

UICollectionView::Counts UICollectionView::countItems() {
  Ref<UICollectionView> self = this;
  auto source = dataSource();
  // A negative count from the data source is treated as 0, here and for the items below.
  Counts counts(size_t(std::max<int64_t>(0, source->numberOfSectionsInCollectionView(self))));
  for (size_t s = 0; s < counts.size(); ++s)
    counts[s] = std::max<int64_t>(0, source->collectionViewNumberOfItemsInSection(self, int64_t(s)));
  return counts;
}

void UICollectionView::insertItemsAtIndexPaths(const Array& paths) {
  recordChanges([&](ListUpdate& update) {
    for (auto& path : paths) update.insertItem(ItemIndex::of(as<NSIndexPath>(path)));
  });
}
void UICollectionView::deleteItemsAtIndexPaths(const Array& paths) {
  recordChanges([&](ListUpdate& update) {
    for (auto& path : paths) update.deleteItem(ItemIndex::of(as<NSIndexPath>(path)));
  });
}
void UICollectionView::insertSections(const IndexSet& sections) {
  recordChanges([&](ListUpdate& update) {
    for (auto s : *sections) update.insertSection(int64_t(s));
  });
}
void UICollectionView::deleteSections(const IndexSet& sections) {
  recordChanges([&](ListUpdate& update) {
    for (auto s : *sections) update.deleteSection(int64_t(s));
  });
}

// Saves the appearances before `calculateLayout` clears them; `finalAppearance` needs them for
// deleted items.
void UICollectionView::prepareLayoutForUpdate(const ListUpdate& update) {
  previousAppearances_ = appearances_;
  if (!previousLayout_) layoutUpdate_ = update;
}
void UICollectionView::didApplyUpdate() {
  // The update is cleared before the layout is called, so `indexPathAfterUpdate` returns paths
  // unchanged from then on.
  if (std::exchange(layoutUpdate_, std::nullopt) && layout_) layout_->finalizeCollectionViewUpdates();
}
// An example: if items 1 and 2 of five are deleted, the search for item 2 goes back to item 0,
// which stays at 0. The result is item 1, the former item 3. If nothing before the item remains,
// the result is 0.
IndexPath UICollectionView::indexPathAfterUpdate(const IndexPath& path) {
  auto index = ItemIndex::of(path);
  if (!index || !layoutUpdate_) return path;
  if (auto remaining = layoutUpdate_->newIndex(index)) return remaining.path();

  // The next item or section follows the nearest remaining one before it.
  auto positionAfterPrevious = [](int64_t deleted, auto newPosition) {
    while (deleted-- > 0)
      if (auto previous = newPosition(deleted); previous >= 0) return previous + 1;
    return int64_t(0);
  };
  auto section = layoutUpdate_->newSection(index.section), item = int64_t(0);
  if (section >= 0)
    item = positionAfterPrevious(index.item, [&](int64_t i) {
      return layoutUpdate_->newIndex({index.section, i}).item;
    });
  else
    section = positionAfterPrevious(index.section, [&](int64_t s) { return layoutUpdate_->newSection(s); });
  // The deleted section was the last one. The path then moves to the last item of the section
  // before; the huge item number is cut to that below.
  if (section == numberOfSections()) --section, item = std::numeric_limits<int64_t>::max();
  auto last = section < 0 ? -1 : numberOfItemsInSection(section) - 1;
  return ItemIndex{section, std::min(item, last)}.path();
}
// Tries the previous layout first, then the layout's own starting point for an appearing item.
// Otherwise the item fades in at its final place.
CellAppearance UICollectionView::initialAppearance(const ListUpdate&, ItemIndex before, ItemIndex now) const {
  if (previousLayout_ && before)
    if (auto appearance = appearanceFrom(previousLayout_->layoutAttributesForItemAtIndexPath(before.path())))
      return *appearance;
  if (auto appearance = appearanceFrom(layout_->initialLayoutAttributesForAppearingItemAtIndexPath(now.path())))
    return *appearance;
  auto appearance = appearanceOf(now);
  appearance.alpha = 0;
  return appearance;
}
// An item that still exists ends at its new position. A deleted one goes where the layout sends
// it, or else fades out where it was last visible.
CellAppearance UICollectionView::finalAppearance(const ListUpdate&, ItemIndex before, ItemIndex now) const {
  if (now) return appearanceOf(now);
  if (auto appearance = appearanceFrom(layout_->finalLayoutAttributesForDisappearingItemAtIndexPath(before.path())))
    return *appearance;
  auto previous = previousAppearances_.find(before);
  auto appearance = previous == previousAppearances_.end() ? CellAppearance() : previous->second;
  appearance.alpha = 0;
  return appearance;
}
