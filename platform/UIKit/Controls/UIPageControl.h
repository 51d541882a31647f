// A row of dots, one for each page, that highlights the current page. A tap on the left or right half changes to the
// previous or next page.
#pragma once
#include "platform/UIKit/Controls/UIControl.h"

class UIPageControl : public UIControl {
  OBJECT(UIPageControl, UIControl)
  void init(CGRect frame) override;

  ACCESSORS(int64_t, numberOfPages, setNumberOfPages)
  ACCESSORS(int64_t, currentPage, setCurrentPage)  // clamped to the existing pages
  PROPERTY(bool, hidesForSinglePage, setHidesForSinglePage)
  PROPERTY(Ref<UIColor>, pageIndicatorTintColor, setPageIndicatorTintColor)
  PROPERTY(Ref<UIColor>, currentPageIndicatorTintColor, setCurrentPageIndicatorTintColor)

  CGSize sizeForNumberOfPages(int64_t pages) const;
  CGSize sizeThatFits(CGSize) const override { return sizeForNumberOfPages(numberOfPages_); }
  void drawRect(CGRect rect) override;
  void layoutSubviews() override;
  void endTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>& event) override;

 protected:
  void updateAppearance() override { setNeedsDisplay(); }

 private:
  int64_t numberOfPages_ = 0, currentPage_ = 0;
};
