/*
 * Stores what a bar button shows and does, and sends its action when it is pressed. Changes are
 * reported to the bar, which then builds new views from the item.
 */
#include "platform/UIKit/Bars/UIBarButtonItem.h"

#include "platform/Runtime/KeepAlive.h"
#include "platform/Runtime/Values/NSString.h"
#include "platform/UIKit/Application/UIApplication.h"

IMPLEMENT(UIBarButtonItem)

void UIBarButtonItem::init(const String& title, UIBarButtonItemStyle style, const Object& target, Selector action) {
  super::init();
  setTitle(title);
  setStyle(style);
  setTarget(target);
  setAction(action);
}
void UIBarButtonItem::init(const Ref<UIImage>& image, UIBarButtonItemStyle style, const Object& target,
                           Selector action) {
  init(String(), style, target, action);
  setImage(image);
}
// Done and Save get the style that UINavigationButton shows in bold.
void UIBarButtonItem::init(UIBarButtonSystemItem item, const Object& target, Selector action) {
  bool ends = item == UIBarButtonSystemItemDone || item == UIBarButtonSystemItemSave;
  init(String(), ends ? UIBarButtonItemStyleDone : UIBarButtonItemStylePlain, target, action);
  setSystemItem(item);
}
void UIBarButtonItem::init(const Ref<UIView>& customView) {
  super::init();
  setCustomView(customView);
}

UIBarButtonSystemItem UIBarButtonItem::systemItem() const { return systemItem_; }
void UIBarButtonItem::setSystemItem(UIBarButtonSystemItem item) {
  // Set before the write, because the write notifies the bar and `systemItem` counts only together
  // with this flag.
  isSystemItem_ = true;
  write<Retain>(systemItem_, item, "systemItem");
}
bool UIBarButtonItem::isSystemItem() const { return isSystemItem_; }

void UIBarButtonItem::setTitlePositionAdjustmentForBarMetrics(UIOffset adjustment, UIBarMetrics metrics) {
  titleAdjustments_[metrics] = adjustment;
  // The map is changed directly and not through `write`, so the bar must be told here.
  notifyBar();
}
UIOffset UIBarButtonItem::titlePositionAdjustmentForBarMetrics(UIBarMetrics metrics) const {
  // If just the default metrics have an adjustment of {0, 2}, the landscape metrics get {0, 2}
  // too. Without any entry the offset is zero.
  for (auto each : {metrics, UIBarMetricsDefault})
    if (auto found = titleAdjustments_.find(each); found != titleAdjustments_.end()) return found->second;
  return {};
}

void UIBarButtonItem::press() {
  // The action may drop the last reference to this item, for example by giving the bar other
  // items.
  KeepAlive alive(this);
  if (enabled() && action())
    UIApplication::sharedApplication()->sendActionToFromForEvent(action(), target(), this, nullptr);
}
