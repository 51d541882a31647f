#include "platform/UIKit/Lists/UICollectionView.h"

#include <algorithm>
#include <cmath>

#include "platform/Runtime/Log.h"
#include "platform/Runtime/NSException.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Lists/HeldView.h"

IMPLEMENT(UICollectionView)

void UICollectionView::init(CGRect frame) {
  ListView::init(frame);
  if (layout_) layout_->setCollectionView(this);
}
void UICollectionView::init(CGRect frame, const Ref<UICollectionViewLayout>& layout) {
  layout_ = layout;
  init(frame);
}

Ref<UICollectionViewDataSource> UICollectionView::dataSource() const { return dataSource_; }
void UICollectionView::setDataSource(Ref<UICollectionViewDataSource> source) {
  change("dataSource", [&] { dataSource_ = source; });
  forget();
}
void UICollectionView::setDelegate(Ref<UIScrollViewDelegate> delegate) {
  ListView::setDelegate(delegate);
  delegate_ = as<UICollectionViewDelegate>(Object(delegate));
  layoutIsInvalid();
}
Ref<UIView> UICollectionView::backgroundView() const { return backgroundView_; }
void UICollectionView::setBackgroundView(Ref<UIView> view) {
  change("backgroundView", [&] { holdView(*this, backgroundView_, view, 0); });
}
void UICollectionView::arrangeOthers(const ListUpdate*) {
  if (backgroundView_) backgroundView_->setFrame(bounds());
}

// ---- the layout

Ref<UICollectionViewLayout> UICollectionView::collectionViewLayout() const { return layout_; }
void UICollectionView::setCollectionViewLayout(Ref<UICollectionViewLayout> layout) {
  setCollectionViewLayoutAnimated(layout, false);
}
void UICollectionView::setCollectionViewLayoutAnimated(const Ref<UICollectionViewLayout>& layout, bool animated) {
  if (layout == layout_) return;
  auto former = layout_;
  if (isDecelerating())
    setContentOffset(limits().clamp(bounds().origin));  // it was on its way to a place of the former one
  change("collectionViewLayout", [&] { layout_ = layout; });
  if (layout) layout->setCollectionView(this);
  layoutIsInvalid();
  if (animated && former && layout && window() && isLoaded()) {
    formerLayout_ = former;
    openUpdate();
    closeUpdate();
    formerLayout_ = nullptr;
  } else if (isLoaded()) {
    arrangeAnew();
  }
  if (former) former->setCollectionView(nullptr);
  auto offset = contentOffset(), wanted = layout ? layout->targetContentOffsetForProposedContentOffset(offset) : offset;
  if (wanted != offset) setContentOffsetAnimated(wanted, animated);
}
void UICollectionView::layoutIsInvalid() {
  isInvalid_ = true;
  setNeedsLayout();
}
bool UICollectionView::fits(CGSize former) {
  bool asks = layout_ && bounds() != seen_;
  seen_ = bounds();
  return !isInvalid_ && former == bounds().size && !(asks && layout_->shouldInvalidateLayoutForBoundsChange(bounds()));
}

void UICollectionView::arrange() {
  looks_.clear();
  size_ = {};
  if (layout_) {
    layout_->prepareLayout();
    if (changes_) layout_->prepareForCollectionViewUpdates(changes_);
    auto size = layout_->collectionViewContentSize();
    if (std::isfinite(size.width) && std::isfinite(size.height)) size_ = size;
  }
  isInvalid_ = false;
}
std::optional<ListLook> UICollectionView::use(const LayoutAttributes& attributes) const {
  if (!attributes) return {};
  auto frame = attributes->frame();
  for (auto part : {frame.origin.x, frame.origin.y, frame.size.width, frame.size.height})
    if (!std::isfinite(part)) {
      logLine("a layout gives an item no place: " + attributes->indexPath()->description()->utf8());
      return {};
    }
  return ListLook{frame, attributes->alpha(), attributes->zIndex()};
}
std::vector<ListPlace> UICollectionView::placesIn(CGRect area) {
  looks_.clear();
  std::vector<ListPlace> places;
  if (!layout_) return places;
  auto all = layout_->layoutAttributesForElementsInRect(area);
  for (auto& object : *all) {
    auto attributes = as<UICollectionViewLayoutAttributes>(object);
    auto place = ListPlace::of(attributes->indexPath());
    auto look = use(attributes);
    if (look && has(place) && CGRectIntersectsRect(look->frame, area)) looks_[place] = *look;
  }
  for (auto& [place, look] : looks_) places.push_back(place);
  return places;
}
ListLook UICollectionView::lookOf(ListPlace place) const {
  if (auto known = looks_.find(place); known != looks_.end()) return known->second;
  auto look = layout_ ? use(layout_->layoutAttributesForItemAtIndexPath(place.path())) : std::nullopt;
  return look.value_or(ListLook());
}
CGPoint UICollectionView::restingOffset(CGPoint proposed, CGPoint velocity) {
  return layout_ ? layout_->targetContentOffsetForProposedContentOffsetWithScrollingVelocity(proposed, velocity)
                 : proposed;
}

// ---- updates

UICollectionView::Counts UICollectionView::askCounts() {
  Ref<UICollectionView> self = this;
  auto source = dataSource();
  Counts counts(size_t(std::max<int64_t>(0, source->numberOfSectionsInCollectionView(self))));
  for (size_t s = 0; s < counts.size(); ++s)
    counts[s] = std::max<int64_t>(0, source->collectionViewNumberOfItemsInSection(self, int64_t(s)));
  return counts;
}

void UICollectionView::insertItemsAtIndexPaths(const Array& paths) {
  update([&](ListUpdate& said) {
    for (auto& path : paths) said.insertItem(ListPlace::of(as<NSIndexPath>(path)));
  });
}
void UICollectionView::deleteItemsAtIndexPaths(const Array& paths) {
  update([&](ListUpdate& said) {
    for (auto& path : paths) said.deleteItem(ListPlace::of(as<NSIndexPath>(path)));
  });
}
void UICollectionView::insertSections(const IndexSet& sections) {
  update([&](ListUpdate& said) {
    for (auto s : *sections) said.insertSection(int64_t(s));
  });
}
void UICollectionView::deleteSections(const IndexSet& sections) {
  update([&](ListUpdate& said) {
    for (auto s : *sections) said.deleteSection(int64_t(s));
  });
}

void UICollectionView::willArrangeAnew(const ListUpdate& update) {
  formerLooks_ = looks_;
  if (formerLayout_) return;
  std::vector<Object> all;
  for (auto place : update.deletedItems()) {
    auto item = make<UICollectionViewUpdateItem>();
    item->setUpdateAction(UICollectionUpdateActionDelete);
    item->setIndexPathBeforeUpdate(place.path());
    all.push_back(item);
  }
  for (auto place : update.insertedItems()) {
    auto item = make<UICollectionViewUpdateItem>();
    item->setUpdateAction(UICollectionUpdateActionInsert);
    item->setIndexPathAfterUpdate(place.path());
    all.push_back(item);
  }
  changes_ = make<NSArray>(std::move(all));
}
void UICollectionView::didFollow() {
  if (std::exchange(changes_, nullptr) && layout_) layout_->finalizeCollectionViewUpdates();
}
ListLook UICollectionView::lookBefore(const ListUpdate&, ListPlace before, ListPlace now) const {
  if (formerLayout_ && before)
    if (auto look = use(formerLayout_->layoutAttributesForItemAtIndexPath(before.path()))) return *look;
  if (auto look = use(layout_->initialLayoutAttributesForAppearingItemAtIndexPath(now.path()))) return *look;
  auto look = lookOf(now);
  look.alpha = 0;
  return look;
}
ListLook UICollectionView::lookAfter(const ListUpdate&, ListPlace before, ListPlace now) const {
  if (now) return lookOf(now);
  if (auto look = use(layout_->finalLayoutAttributesForDisappearingItemAtIndexPath(before.path()))) return *look;
  auto former = formerLooks_.find(before);
  auto look = former == formerLooks_.end() ? ListLook() : former->second;
  look.alpha = 0;
  return look;
}
