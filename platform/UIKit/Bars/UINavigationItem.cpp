#include "platform/UIKit/Bars/UINavigationItem.h"

#include <algorithm>

#include "platform/Runtime/Values/NSArray.h"
#include "platform/UIKit/Bars/BarParts.h"

IMPLEMENT(UINavigationItem)

void UINavigationItem::init(const String& title) {
  super::init();
  setTitle(title);
}

static bool hasFewerThanTwoButtons(const Array& items) {
  auto isButton = [](const Object& item) { return !isSpace(*as<UIBarButtonItem>(item)); };
  return items && std::count_if(items->begin(), items->end(), isButton) < 2;
}
Ref<UIBarButtonItem> UINavigationItem::leftBarButtonItem() const { return leftBarButtonItem_; }
void UINavigationItem::setLeftBarButtonItem(Ref<UIBarButtonItem> item) {
  if (hasFewerThanTwoButtons(leftBarButtonItems())) setLeftBarButtonItems(nullptr);
  write<Retain>(leftBarButtonItem_, std::move(item), "leftBarButtonItem");
}
Ref<UIBarButtonItem> UINavigationItem::rightBarButtonItem() const { return rightBarButtonItem_; }
void UINavigationItem::setRightBarButtonItem(Ref<UIBarButtonItem> item) {
  if (hasFewerThanTwoButtons(rightBarButtonItems())) setRightBarButtonItems(nullptr);
  write<Retain>(rightBarButtonItem_, std::move(item), "rightBarButtonItem");
}

void UINavigationItem::setLeftBarButtonItemAnimated(const Ref<UIBarButtonItem>& item, bool animated) {
  fadesButtonChange |= animated;
  setLeftBarButtonItem(item);
}
void UINavigationItem::setRightBarButtonItemAnimated(const Ref<UIBarButtonItem>& item, bool animated) {
  fadesButtonChange |= animated;
  setRightBarButtonItem(item);
}
void UINavigationItem::setLeftBarButtonItemsAnimated(const Array& items, bool animated) {
  fadesButtonChange |= animated;
  setLeftBarButtonItems(items);
}
void UINavigationItem::setRightBarButtonItemsAnimated(const Array& items, bool animated) {
  fadesButtonChange |= animated;
  setRightBarButtonItems(items);
}
