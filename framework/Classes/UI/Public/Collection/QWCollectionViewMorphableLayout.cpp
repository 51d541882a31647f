#include "framework/Classes/UI/Public/Collection/QWCollectionViewMorphableLayout.h"

#include <algorithm>
#include <cmath>

#include "framework/Classes/Animation/Public/QWAnimationManager.h"
#include "framework/Classes/UI/Public/Collection/Interpolation.h"
#include "platform/Runtime/Log.h"
#include "platform/UIKit/Gestures/UIPinchGestureRecognizer.h"
#include "platform/UIKit/Lists/UICollectionView.h"

IMPLEMENT(QWCollectionViewMorphableLayout)

Ref<QWCollectionViewMorphableLayout> QWCollectionViewMorphableLayout::morphableLayoutWithLayouts(const Array& layouts) {
  auto morph = make<QWCollectionViewMorphableLayout>();
  morph->setLayouts(layouts);
  for (auto& layout : layouts) as<QWCollectionViewLayout>(layout)->setParentCollectionViewLayout(morph);
  return morph;
}
void QWCollectionViewMorphableLayout::dealloc() {
  if (animationManager_) animationManager_->unregisterFromScreen();
  removePinchRecognizer();
  super::dealloc();
}

// ---- the pair of layouts for a ratio

static double wholePart(double ratio) { return std::floor(float(ratio)); }
bool QWCollectionViewMorphableLayout::isIntegerRatio(double ratio) { return ratio == wholePart(ratio); }

int64_t QWCollectionViewMorphableLayout::indexOfLastLayout() const {
  return layouts() ? int64_t(layouts()->count()) - 1 : -1;
}
Ref<QWCollectionViewLayout> QWCollectionViewMorphableLayout::layoutAtIndex(int64_t index) const {
  if (indexOfLastLayout() < 0) return {};
  return as<QWCollectionViewLayout>(layouts()[size_t(std::clamp<int64_t>(index, 0, indexOfLastLayout()))]);
}
int64_t QWCollectionViewMorphableLayout::currentLayoutIndex() const {
  auto low = wholePart(morphRatio_);
  return int64_t(low) + (morphRatio_ - low > 0.5);
}
QWCollectionViewMorphableLayout::LayoutPair QWCollectionViewMorphableLayout::layoutPairForRatio(double ratio) const {
  auto low = int64_t(wholePart(ratio)), high = int64_t(std::ceil(float(ratio)));
  if (low == high) low == indexOfLastLayout() ? --low : ++high;
  return {low, high, ratio - double(low)};
}
// Returns the two layouts between which items are placed. For a whole ratio above 0, such as 2, these are the layouts 1
// and 2.
QWCollectionViewMorphableLayout::LayoutPair QWCollectionViewMorphableLayout::layoutPairForAttributes() const {
  auto low = int64_t(morphRatio_);
  return isIntegerRatio(morphRatio_) && low > 0 ? LayoutPair{low - 1, low, 1} : layoutPairForRatio(morphRatio_);
}
double QWCollectionViewMorphableLayout::clampRatio(double ratio) const {
  auto validRatio =
      std::isfinite(ratio) ? std::clamp(ratio, 0.0, double(std::max<int64_t>(0, indexOfLastLayout()))) : morphRatio_;
  if (validRatio != ratio) logLine("there is no layout at the ratio " + std::to_string(ratio));
  return validRatio;
}

// ---- frames and offsets

void QWCollectionViewMorphableLayout::setCollectionView(const Ref<UICollectionView>& view) {
  super::setCollectionView(view);
  if (!view) removePinchRecognizer();  // the collection view now uses another layout
}
void QWCollectionViewMorphableLayout::prepareLayout() {
  auto view = collectionView();
  if (!view) return;
  if (auto pinchRecognizer = pinchGestureRecognizer(); !pinchRecognizer || pinchRecognizer->view() != view)
    setupPinchGesture();
  if (auto children = layouts())
    for (auto& layout : children) as<QWCollectionViewLayout>(layout)->prepareLayout();
}

CGRect QWCollectionViewMorphableLayout::frameForViewAtIndexPath(const IndexPath& path) const {
  if (indexOfLastLayout() < 0) return {};
  auto pair = layoutPairForRatio(morphRatio_);
  if (isIntegerRatio(morphRatio_)) return layoutAtIndex(int64_t(morphRatio_))->frameForViewAtIndexPath(path);
  return CGRectInterpolate(layoutAtIndex(pair.low)->frameForViewAtIndexPath(path),
                           layoutAtIndex(pair.high)->frameForViewAtIndexPath(path), pair.fraction);
}
CGSize QWCollectionViewMorphableLayout::collectionViewContentSize() const {
  if (indexOfLastLayout() < 0) return {};
  auto pair = layoutPairForRatio(morphRatio_);
  if (isIntegerRatio(morphRatio_)) return layoutAtIndex(int64_t(morphRatio_))->collectionViewContentSize();
  return CGSizeInterpolate(layoutAtIndex(pair.low)->collectionViewContentSize(),
                           layoutAtIndex(pair.high)->collectionViewContentSize(), pair.fraction);
}

// Interpolates between the item's frames in both layouts. Returns false if neither layout contains the item.
bool QWCollectionViewMorphableLayout::interpolateItem(const LayoutPair& pair, const IndexPath& path, CGRect& frame,
                                                      int64_t& zIndex) const {
  auto low = layoutAtIndex(pair.low)->layoutAttributesForItemAtIndexPath(path);
  auto high = layoutAtIndex(pair.high)->layoutAttributesForItemAtIndexPath(path);
  if (!low) low = high;
  if (!high) high = low;
  if (!low) return false;
  frame = CGRectInterpolate(low->frame(), high->frame(), pair.fraction);
  zIndex = std::max(low->zIndex(), high->zIndex());
  return true;
}
static LayoutAttributes newAttributes(const IndexPath& path, CGRect frame, int64_t zIndex) {
  auto attributes = UICollectionViewLayoutAttributes::layoutAttributesForCellWithIndexPath(path);
  attributes->setFrame(frame);
  attributes->setZIndex(zIndex);
  return attributes;
}
LayoutAttributes QWCollectionViewMorphableLayout::layoutAttributesForItemAtIndexPath(const IndexPath& path) {
  CGRect frame;
  int64_t zIndex = 0;
  if (indexOfLastLayout() < 0 || !interpolateItem(layoutPairForAttributes(), path, frame, zIndex)) return {};
  return newAttributes(path, frame, zIndex);
}
Array QWCollectionViewMorphableLayout::layoutAttributesForElementsInRect(CGRect rect) {
  std::vector<Object> found;
  if (indexOfLastLayout() < 0) return make<NSArray>();
  auto interest = indexPathForViewOfInterest();
  auto pair = layoutPairForAttributes();
  CGRect frame;
  int64_t zIndex = 0;
  for (auto& path : indexPaths())
    if (interpolateItem(pair, path, frame, zIndex) && CGRectIntersectsRect(frame, rect))
      found.push_back(newAttributes(path, frame, interest && interest->isEqual(path) ? 10 : 0));
  return make<NSArray>(std::move(found));
}

IndexPath QWCollectionViewMorphableLayout::indexPathForViewOfInterest() const {
  // True if the user has scrolled since a pinch that ended at the ratio where it had begun.
  bool hasScrolled = pinch_.offsetAfterUnchangedPinch && *pinch_.offsetAfterUnchangedPinch != visibleRect().origin;
  auto view = collectionView();
  if (auto fixedItem = viewOfInterest(); fixedItem && !hasScrolled)
    if (!view || fixedItem->item() < view->numberOfItemsInSection(fixedItem->section()))  // false after some reloads
      return fixedItem;
  if (!view || indexOfLastLayout() < 0) return {};
  if (auto selected = view->indexPathsForSelectedItems(); selected->count()) return as<NSIndexPath>(selected[0]);
  return layoutAtIndex(int64_t(std::floor(morphRatio_ + 0.5)))->indexPathForViewOfInterest();
}
CGPoint QWCollectionViewMorphableLayout::contentOffsetForViewAtIndexPath(const IndexPath& path) const {
  auto layout = currentLayout();
  return layout ? layout->contentOffsetForViewAtIndexPath(path) : CGPoint();
}
CGPoint QWCollectionViewMorphableLayout::targetContentOffsetForProposedContentOffsetWithScrollingVelocity(
    CGPoint proposed, CGPoint velocity) {
  auto layout = currentLayout();
  return layout ? layout->targetContentOffsetForProposedContentOffsetWithScrollingVelocity(proposed, velocity)
                : proposed;
}
CGPoint QWCollectionViewMorphableLayout::targetContentOffsetForProposedContentOffset(CGPoint proposed) {
  auto layout = currentLayout();
  return layout ? layout->targetContentOffsetForProposedContentOffset(proposed) : proposed;
}

// ---- inserted and removed items

void QWCollectionViewMorphableLayout::prepareForCollectionViewUpdates(const Array& items) {
  super::prepareForCollectionViewUpdates(items);
  deleteIndexPaths_ = make<NSMutableArray>();
  insertIndexPaths_ = make<NSMutableArray>();
  for (auto& object : items) {
    auto item = as<UICollectionViewUpdateItem>(object);
    if (item->updateAction() == UICollectionUpdateActionDelete)
      deleteIndexPaths_->addObject(item->indexPathBeforeUpdate());
    else if (item->updateAction() == UICollectionUpdateActionInsert)
      insertIndexPaths_->addObject(item->indexPathAfterUpdate());
  }
  auto view = collectionView();
  centralIndexPath_ = view->indexPathAfterUpdate(centralIndexPath_);
  pinch_.item = view->indexPathAfterUpdate(pinch_.item);
  if (viewOfInterest()) setViewOfInterest(view->indexPathAfterUpdate(viewOfInterest()));
}
void QWCollectionViewMorphableLayout::finalizeCollectionViewUpdates() {
  super::finalizeCollectionViewUpdates();
  deleteIndexPaths_ = insertIndexPaths_ = nullptr;
}
static LayoutAttributes makeTransparentIfIn(const Ref<NSMutableArray>& affectedPaths, const IndexPath& path,
                                            LayoutAttributes attributes) {
  if (attributes && affectedPaths && affectedPaths->containsObject(path)) attributes->setAlpha(0);
  return attributes;
}
LayoutAttributes QWCollectionViewMorphableLayout::initialLayoutAttributesForAppearingItemAtIndexPath(
    const IndexPath& path) {
  return makeTransparentIfIn(insertIndexPaths_, path, layoutAttributesForItemAtIndexPath(path));
}
LayoutAttributes QWCollectionViewMorphableLayout::finalLayoutAttributesForDisappearingItemAtIndexPath(
    const IndexPath& path) {
  return makeTransparentIfIn(deleteIndexPaths_, path, layoutAttributesForItemAtIndexPath(path));
}
