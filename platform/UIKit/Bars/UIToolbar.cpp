#include "platform/UIKit/Bars/UIToolbar.h"

#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Bars/BarParts.h"

IMPLEMENT(UIToolbar)

UIToolbar::UIToolbar() { translucent_ = true; }
void UIToolbar::init(CGRect frame) {
  UIView::init(frame);
  setOpaque(false);
  setContentMode(UIViewContentModeRedraw);
  itemChanged();
}

Array UIToolbar::items() const { return items_; }
void UIToolbar::setItems(Array items) { setItemsAnimated(items, false); }
void UIToolbar::setItemsAnimated(const Array& items, bool) {
  change("items", [&] { items_ = items ? as<NSArray>(items->copy()) : items; });
  itemChanged();
}

Ref<UIImage> UIToolbar::backgroundImageForToolbarPositionBarMetrics(UIBarPosition position,
                                                                    UIBarMetrics metrics) const {
  return backgrounds_.image(position, metrics);
}
void UIToolbar::setBackgroundImageForToolbarPositionBarMetrics(const Ref<UIImage>& image, UIBarPosition position,
                                                               UIBarMetrics metrics) {
  backgrounds_.setImage(image, position, metrics);
  setNeedsDisplay();
}
void UIToolbar::drawRect(CGRect) {
  auto image = backgrounds_.firstImage({UIBarPositionBottom, UIBarPositionAny});
  BarBackground{barStyle_, translucent_, barTintColor_, image, true}.draw(bounds());
}

void UIToolbar::itemChanged() {
  content_.setNeedsNewView(*this);
  setBackgroundBlur(*this, translucent_);
}

void UIToolbar::layoutSubviews() {
  UIView::layoutSubviews();
  constexpr CGFloat margin = 16;
  if (auto content = content_.createViewIfNeeded(*this))
    layOutBarItems(*content, items_, CGRectInset(bounds(), margin, 0), false, this, bounds().size.width);
}
