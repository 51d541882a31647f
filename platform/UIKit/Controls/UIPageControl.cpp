#include "platform/UIKit/Controls/UIPageControl.h"

#include <algorithm>

#include "platform/Graphics/UIGraphics.h"

IMPLEMENT(UIPageControl)

void UIPageControl::init(CGRect frame) {
  UIControl::init(frame);
  setOpaque(false);
}

int64_t UIPageControl::numberOfPages() const { return numberOfPages_; }
void UIPageControl::setNumberOfPages(int64_t pages) {
  write<0>(numberOfPages_, std::max<int64_t>(pages, 0), "numberOfPages");
  if (currentPage_ >= numberOfPages_) setCurrentPage(currentPage_);
}
int64_t UIPageControl::currentPage() const { return currentPage_; }
void UIPageControl::setCurrentPage(int64_t page) {
  write<0>(currentPage_, std::max<int64_t>(0, std::min(page, numberOfPages_ - 1)), "currentPage");
}

static constexpr CGFloat dot = 7, distance = 16;

CGSize UIPageControl::sizeForNumberOfPages(int64_t pages) const {
  return {pages ? dot + distance * CGFloat(pages - 1) : 0, 36};
}
void UIPageControl::layoutSubviews() {
  UIControl::layoutSubviews();
  setNeedsDisplay();  // the dots are centred, so they move with the size
}
void UIPageControl::drawRect(CGRect rect) {
  if (hidesForSinglePage_ && numberOfPages_ == 1) return;
  auto others = pageIndicatorTintColor_ ? pageIndicatorTintColor_ : UIColor::colorWithWhiteAlpha(0.6, 0.5);
  auto current = currentPageIndicatorTintColor_ ? currentPageIndicatorTintColor_ : UIColor::whiteColor();
  CGPoint at{(rect.size.width - sizeForNumberOfPages(numberOfPages_).width) / 2, (rect.size.height - dot) / 2};
  // Dots that don't fit and lie before the left edge aren't drawn.
  auto hidden = int64_t(std::max(0.0, -at.x / distance));
  at.x += distance * CGFloat(hidden);
  for (int64_t page = hidden; page < numberOfPages_ && at.x < rect.size.width; ++page, at.x += distance) {
    (page == currentPage_ ? current : others)->setFill();
    CGContextFillEllipseInRect(UIGraphicsGetCurrentContext(), {at, {dot, dot}});
  }
}

void UIPageControl::endTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>&) {
  auto at = touch->locationInView(this);
  if (!CGRectContainsPoint(bounds(), at)) return;
  auto before = currentPage_;
  setCurrentPage(before + (at.x < bounds().size.width / 2 ? -1 : 1));
  if (currentPage_ != before) sendActionsForControlEvents(UIControlEventValueChanged);
}
