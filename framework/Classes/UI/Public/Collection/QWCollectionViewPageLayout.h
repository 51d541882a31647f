// Pages side by side, an item each. They are narrower than the view by a margin on both sides, where their neighbours
// show. A flick turns one page.
#pragma once
#include "framework/Classes/UI/Public/Collection/QWCollectionViewLayout.h"

class QWCollectionViewPageLayout : public QWCollectionViewLayout {
  OBJECT(QWCollectionViewPageLayout, QWCollectionViewLayout)
  PROPERTY(double, margins, setMargins)
  PROPERTY(UIEdgeInsets, insets, setInsets)

  CGRect frameForViewAtIndexPath(const IndexPath& path) const override;
  CGSize collectionViewContentSize() const override;
  CGPoint contentOffsetForViewAtIndexPath(const IndexPath& path) const override;
  IndexPath indexPathForViewOfInterest() const override;  // in the middle of the view
  CGPoint targetContentOffsetForProposedContentOffsetWithScrollingVelocity(CGPoint proposed, CGPoint velocity) override;

 private:
  CGFloat pageWidth() const { return visibleRect().size.width - 2 * margins_; }
  int64_t numberOfPages() const;
};
