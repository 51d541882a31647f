// Shows one item per page, with the pages side by side. A page is narrower than the view by `margins` on each side,
// where parts of its neighbours are visible. A flick moves by one page.
#pragma once
#include "framework/Classes/UI/Public/Collection/QWCollectionViewLayout.h"

class QWCollectionViewPageLayout : public QWCollectionViewLayout {
  OBJECT(QWCollectionViewPageLayout, QWCollectionViewLayout)
  PROPERTY(double, margins, setMargins)
  PROPERTY(UIEdgeInsets, insets, setInsets)

  CGRect frameForViewAtIndexPath(const IndexPath& path) const override;
  CGSize collectionViewContentSize() const override;
  CGPoint contentOffsetForViewAtIndexPath(const IndexPath& path) const override;
  IndexPath indexPathForViewOfInterest() const override;  // the item in the middle of the view
  CGPoint targetContentOffsetForProposedContentOffsetWithScrollingVelocity(CGPoint proposed, CGPoint velocity) override;

 private:
  CGFloat pageWidth() const { return visibleRect().size.width - 2 * margins_; }
  int64_t numberOfPages() const;
};
