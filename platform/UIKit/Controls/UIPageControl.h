// Shows with dots which page of how many is open. A tap goes on or back by one.
#pragma once
#include "platform/UIKit/Controls/UIControl.h"

class UIPageControl : public UIControl {
  OBJECT(UIPageControl, UIControl)
  void init(CGRect frame) override;

  ACCESSORS(int64_t, numberOfPages, setNumberOfPages)
  ACCESSORS(int64_t, currentPage, setCurrentPage)  // always one of them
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
