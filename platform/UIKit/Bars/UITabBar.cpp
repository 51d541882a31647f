#include "platform/UIKit/Bars/UITabBar.h"

#include <algorithm>
#include <cmath>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Bars/BarParts.h"
#include "platform/UIKit/Views/ListOf.h"
#include "platform/UIKit/Views/UIImageView.h"
#include "platform/UIKit/Views/UILabel.h"

IMPLEMENT(UITabBar)

namespace {
// A tab: an image above a title, and the badge at the corner of the image.
class Tab : public UIControl {
  OBJECT(Tab, UIControl)
  void addContent(const UITabBarItem& item, bool selected, const Ref<UIColor>& color) {
    auto middle = bounds().size.width / 2;
    auto chosen = selected && item.selectedImage() ? item.selectedImage() : item.image();
    auto image = make<UIImageView>(tintedImage(chosen, color));
    image->setCenter({std::round(middle), 18});
    addSubview(image);
    addLabel(item.title(), UIFont::systemFontOfSize(10), color, {middle, chosen ? 41.0 : 24.5});
    if (!item.badgeValue()) return;
    auto badge = addLabel(item.badgeValue(), UIFont::systemFontOfSize(13), UIColor::whiteColor(), {middle + 16, 11});
    badge->setBounds({{}, {std::max(18.0, badge->bounds().size.width + 10), 18}});
    badge->setBackgroundColor(UIColor::colorWithRedGreenBlueAlpha(1, 0.23, 0.19, 1));
    badge->layer()->setCornerRadius(9);
    badge->setClipsToBounds(true);
  }
  Ref<UILabel> addLabel(const String& text, const Ref<UIFont>& font, const Ref<UIColor>& color, CGPoint center) {
    auto label = make<UILabel>();
    label->setText(text);
    label->setFont(font);
    label->setTextColor(color);
    label->setTextAlignment(NSTextAlignmentCenter);
    auto size = label->sizeThatFits({});
    size.width = std::min(size.width, bounds().size.width);
    label->setFrame({{std::round(center.x - size.width / 2), std::round(center.y - size.height / 2)}, size});
    addSubview(label);
    return label;
  }
};
IMPLEMENT(Tab)
}  // namespace

void UITabBar::init(CGRect frame) {
  UIView::init(frame);
  setOpaque(false);
  setContentMode(UIViewContentModeRedraw);
}
Array UITabBar::items() const { return items_; }
void UITabBar::setItems(Array items) {
  change("items", [&] { items_ = items ? listOf<UITabBarItem>(items) : items; });
  itemChanged();
}
void UITabBar::press(const Ref<UIControl>& tab) {
  auto item = as<UITabBarItem>(items_->objectAtIndex(size_t(tab->tag())));
  setSelectedItem(item);
  if (auto listener = delegate()) listener->tabBarDidSelectItem(this, item);
}

void UITabBar::drawRect(CGRect) {
  BarBackground{barStyle_, translucent_, barTintColor_, backgroundImage_, true}.draw(bounds());
}
void UITabBar::layoutSubviews() {
  UIView::layoutSubviews();
  auto content = content_.createViewIfNeeded(*this);
  if (!content) return;

  // Tabs have a maximum width, so on a wide bar they are grouped in the middle.
  constexpr CGFloat widest = 110;
  auto count = items_ ? items_->count() : 0;
  if (!count) return;
  CGFloat width = std::min(widest, bounds().size.width / CGFloat(count));
  CGFloat left = (bounds().size.width - width * CGFloat(count)) / 2;
  for (size_t i = 0; i < count; ++i) {
    auto item = as<UITabBarItem>(items_->objectAtIndex(i));
    item->setOwner(this);
    auto tab = make<Tab>(CGRectMake(std::round(left + width * CGFloat(i)), 0, width, bounds().size.height));
    bool selected = item == selectedItem_;
    tab->setOpaque(false);
    tab->setTag(int64_t(i));
    tab->setEnabled(item->enabled());
    tab->addContent(*item, selected, selected ? tintColor() : UIColor::colorWithWhiteAlpha(0.57, 1));
    tab->addTargetActionForControlEvents(this, "press:", UIControlEventTouchDown);
    content->addSubview(tab);
  }
}
