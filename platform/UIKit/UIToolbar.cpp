#include "platform/UIKit/UIToolbar.h"

#include "platform/Runtime/Values.h"
#include "platform/UIKit/BarParts.h"

IMPLEMENT(UIToolbar)

UIToolbar::UIToolbar() { translucent_ = true; }
void UIToolbar::init(CGRect frame) {
  UIView::init(frame);
  setOpaque(false);
  setContentMode(UIViewContentModeRedraw);
}

Array UIToolbar::items() const { return items_; }
void UIToolbar::setItems(Array items) { setItemsAnimated(items, false); }
void UIToolbar::setItemsAnimated(const Array& items, bool) {
  change("items", [&] { items_ = items ? as<NSArray>(items->copy()) : items; });
  itemChanged();
}

Ref<UIImage> UIToolbar::backgroundImageForToolbarPositionBarMetrics(UIBarPosition position,
                                                                    UIBarMetrics metrics) const {
  auto found = backgrounds_.find({position, metrics});
  return found == backgrounds_.end() ? nullptr : found->second;
}
void UIToolbar::setBackgroundImageForToolbarPositionBarMetrics(const Ref<UIImage>& image, UIBarPosition position,
                                                               UIBarMetrics metrics) {
  backgrounds_[{position, metrics}] = image;
  setNeedsDisplay();
}
void UIToolbar::drawRect(CGRect) {
  auto image = backgroundImageForToolbarPositionBarMetrics(UIBarPositionBottom, UIBarMetricsDefault);
  if (!image) image = backgroundImageForToolbarPositionBarMetrics(UIBarPositionAny, UIBarMetricsDefault);
  BarLook{barStyle_, translucent_, barTintColor_, image, true}.draw(bounds());
}

void UIToolbar::itemChanged() {
  stale_ = true;
  setNeedsDisplay();
  setNeedsLayout();
}
void UIToolbar::layoutSubviews() {
  UIView::layoutSubviews();
  if (!stale_ && shownSize_ == bounds().size) return;
  stale_ = false;
  shownSize_ = bounds().size;
  constexpr CGFloat margin = 16;
  if (content_) content_->removeFromSuperview();
  content_ = make<UIView>(bounds());
  content_->setOpaque(false);
  addSubview(content_);
  layOutBarItems(*content_, items_, CGRectInset(bounds(), margin, 0), false, this);
}
