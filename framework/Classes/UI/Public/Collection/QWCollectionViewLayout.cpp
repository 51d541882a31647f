/*
 * Builds one attributes object per item from the frames that a subclass computes, and answers the
 * collection view from that cache. prepareLayout fills the cache, so the attribute lookups find
 * nothing until it has run. Searches by point bypass the cache and ask for the frames anew. Both
 * rely on the list of index paths, which is rebuilt when the number of sections or of items in a
 * section changes.
 */
#include "framework/Classes/UI/Public/Collection/QWCollectionViewLayout.h"

#include <algorithm>
#include <cmath>

#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Lists/UICollectionView.h"

IMPLEMENT(QWCollectionViewLayout)

CGPoint QWCollectionViewLayout::contentOffsetForViewAtIndexPath(const IndexPath& path) const {
  return frameForViewAtIndexPath(path ? path : NSIndexPath::indexPathForRowInSection(0, 0)).origin;
}

// ---- child layouts

Ref<UICollectionView> QWCollectionViewLayout::collectionView() const {
  // Climbs from parent to parent, so a nested child gets the collection view of the outermost
  // layout.
  auto parent = parentCollectionViewLayout();
  return parent ? parent->collectionView() : super::collectionView();
}
void QWCollectionViewLayout::invalidateLayout() {
  auto parent = parentCollectionViewLayout();
  parent ? parent->invalidateLayout() : super::invalidateLayout();
}
CGRect QWCollectionViewLayout::visibleRect() const {
  auto view = collectionView();
  return view ? view->bounds() : CGRect();
}

// ---- finding items

const std::vector<IndexPath>& QWCollectionViewLayout::indexPaths() const {
  // Counts of {2, 1} give the paths (0, 0), (0, 1) and (1, 0), as section and item. The result
  // refers to a member, which a later call refills if the counts have changed.
  auto view = collectionView();
  std::vector<int64_t> counts(view ? size_t(view->numberOfSections()) : 0);
  for (size_t s = 0; s < counts.size(); ++s) counts[s] = view->numberOfItemsInSection(int64_t(s));
  if (counts == counts_) return indexPaths_;
  counts_ = counts;
  indexPaths_.clear();
  for (size_t s = 0; s < counts.size(); ++s)
    for (int64_t i = 0; i < counts[s]; ++i) indexPaths_.push_back(NSIndexPath::indexPathForRowInSection(i, int64_t(s)));
  return indexPaths_;
}

IndexPath QWCollectionViewLayout::indexPathForViewAtPoint(CGPoint point) const {
  for (auto& path : indexPaths())
    if (CGRectContainsPoint(frameForViewAtIndexPath(path), point)) return path;
  return {};
}
static double distance(CGPoint point, CGRect frame) {
  // std::clamp requires an upper bound that isn't below the lower one, hence the max. For the
  // point (103, 54) and a frame from (0, 0) to (100, 50), the nearest point is (100, 50) and the
  // distance 5.
  double x = std::clamp(point.x, CGRectGetMinX(frame), std::max(CGRectGetMinX(frame), CGRectGetMaxX(frame)));
  double y = std::clamp(point.y, CGRectGetMinY(frame), std::max(CGRectGetMinY(frame), CGRectGetMaxY(frame)));
  return std::hypot(point.x - x, point.y - y);
}
IndexPath QWCollectionViewLayout::indexPathForViewNearPoint(CGPoint point) const {
  // A subclass may count more than the frame as part of an item, so its own search goes first.
  if (auto path = indexPathForViewAtPoint(point)) return path;
  IndexPath nearest;
  double shortestDistance = HUGE_VAL;
  for (auto& path : indexPaths())
    if (auto distanceToItem = distance(point, frameForViewAtIndexPath(path)); distanceToItem < shortestDistance) {
      shortestDistance = distanceToItem;
      nearest = path;
    }
  return nearest;
}

// ---- functions that the collection view calls

static bool isFinite(CGRect r) {
  return std::isfinite(r.origin.x) && std::isfinite(r.origin.y) && std::isfinite(r.size.width) &&
         std::isfinite(r.size.height);
}
void QWCollectionViewLayout::prepareLayout() {
  auto view = collectionView();
  if (!view) return;
  auto size = view->frame().size;
  // Must precede the comparison below, because this call refreshes counts_.
  auto& paths = indexPaths();
  if (isPrepared_ && preparedCounts_ == counts_ && preparedSize_ == size) return;
  isPrepared_ = true;
  preparedCounts_ = counts_;
  preparedSize_ = size;
  // Empty sections get a list too, so a section number is a valid index. The paths arrive in
  // order, which puts item i at position i.
  attributes_.assign(counts_.size(), {});
  int64_t misplaced = 0;
  CGRect content{{}, collectionViewContentSize()};
  for (auto& path : paths) attributes_[size_t(path->section())].push_back(createAttributes(path, content, misplaced));
  if (misplaced) logLine(isa().name() + " places " + std::to_string(misplaced) + " items outside the content");
}
LayoutAttributes QWCollectionViewLayout::createAttributes(const IndexPath& path, CGRect content,
                                                          int64_t& misplaced) const {
  auto frame = frameForViewAtIndexPath(path);
  if (!isFinite(frame)) frame = {};
  misplaced += !CGRectIntersectsRect(frame, content);
  auto attributes = UICollectionViewLayoutAttributes::layoutAttributesForCellWithIndexPath(path);
  attributes->setFrame(frame);
  return attributes;
}

LayoutAttributes QWCollectionViewLayout::layoutAttributesForItemAtIndexPath(const IndexPath& path) {
  if (!path || path->section() < 0 || path->item() < 0 || size_t(path->section()) >= attributes_.size()) return {};
  auto& section = attributes_[size_t(path->section())];
  return size_t(path->item()) < section.size() ? section[size_t(path->item())] : nullptr;
}
Array QWCollectionViewLayout::layoutAttributesForElementsInRect(CGRect rect) {
  auto interest = indexPathForViewOfInterest();
  std::vector<Object> visibleAttributes;
  for (auto& section : attributes_)
    for (auto& attributes : section) {
      if (!CGRectIntersectsRect(attributes->frame(), rect)) continue;
      // Raises the item of interest above neighbours that overlap it. This changes the cached
      // objects, so the 0 is needed to lower an earlier item of interest.
      attributes->setZIndex(interest && interest->isEqual(attributes->indexPath()) ? 10 : 0);
      visibleAttributes.push_back(attributes);
    }
  return make<NSArray>(std::move(visibleAttributes));
}
