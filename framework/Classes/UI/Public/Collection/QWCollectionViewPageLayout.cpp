/*
 * Computes the frames, the content size and the resting scroll offsets for a row of equally wide
 * pages, one for each item of section 0. The results derive from pageWidth(), which follows the
 * current visible rectangle, so nothing is cached here. When a drag ends, the item in the middle
 * of the view and the speed of the finger decide on which page the scrolling settles.
 */
#include "framework/Classes/UI/Public/Collection/QWCollectionViewPageLayout.h"

#include <algorithm>
#include <cmath>

#include "platform/UIKit/Lists/UICollectionView.h"

IMPLEMENT(QWCollectionViewPageLayout)

static CGFloat pageOf(const IndexPath& path) { return path ? CGFloat(path->item()) : 0; }

int64_t QWCollectionViewPageLayout::numberOfPages() const {
  auto view = collectionView();
  return view ? view->numberOfItemsInSection(0) : 0;
}

CGRect QWCollectionViewPageLayout::frameForViewAtIndexPath(const IndexPath& path) const {
  CGFloat width = pageWidth() - insets_.left - insets_.right;
  return {{insets_.left + margins_ + pageOf(path) * width, insets_.top},
          {width, visibleRect().size.height - insets_.bottom}};
}
CGSize QWCollectionViewPageLayout::collectionViewContentSize() const {
  return {insets_.left + insets_.right + CGFloat(numberOfPages()) * pageWidth() + 2 * margins_,
          visibleRect().size.height};
}
CGPoint QWCollectionViewPageLayout::contentOffsetForViewAtIndexPath(const IndexPath& path) const {
  return {insets_.left + insets_.right + pageOf(path) * pageWidth(), insets_.top};
}

// Returns the first or last item if the view is scrolled beyond it.
IndexPath QWCollectionViewPageLayout::indexPathForViewOfInterest() const {
  // With insets of 0, the point lies in the horizontal middle of the view: for a width of 320 and
  // margins of 20, pageWidth() is 280 and x is corner.x + 20 + 140.
  auto corner = visibleRect().origin;
  return indexPathForViewNearPoint({insets_.left + corner.x + margins_ + pageWidth() / 2, corner.y + insets_.top});
}

CGPoint QWCollectionViewPageLayout::targetContentOffsetForProposedContentOffsetWithScrollingVelocity(CGPoint proposed,
                                                                                                     CGPoint velocity) {
  constexpr CGFloat flickVelocity = 0.5;
  auto view = collectionView();
  if (!view) return proposed;
  // The step counts from the item in the middle, not from the proposed offset. With three pages
  // and item 2 in the middle, a velocity of 0.8 gives 2 + 1 = 3, which is clamped to 2.
  int64_t step = std::abs(velocity.x) < flickVelocity ? 0 : velocity.x < 0 ? -1 : 1;
  auto interest = indexPathForViewOfInterest();
  auto page = std::min(std::max<int64_t>(0, (interest ? interest->item() : 0) + step), numberOfPages() - 1);
  // Uses the layout of the collection view, because a parent layout may arrange the pages differently.
  auto attributes =
      view->collectionViewLayout()->layoutAttributesForItemAtIndexPath(NSIndexPath::indexPathForRowInSection(page, 0));
  auto origin = attributes ? attributes->frame().origin : CGPoint();
  return {origin.x - margins_, origin.y};
}
