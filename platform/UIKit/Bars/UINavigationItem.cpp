#include "platform/UIKit/Bars/UINavigationItem.h"

IMPLEMENT(UINavigationItem)

void UINavigationItem::init(const String& title) {
  init();
  setTitle(title);
}

void UINavigationItem::setLeftBarButtonItemAnimated(const Ref<UIBarButtonItem>& item, bool animated) {
  buttonsFade |= animated;
  setLeftBarButtonItem(item);
}
void UINavigationItem::setRightBarButtonItemAnimated(const Ref<UIBarButtonItem>& item, bool animated) {
  buttonsFade |= animated;
  setRightBarButtonItem(item);
}
void UINavigationItem::setLeftBarButtonItemsAnimated(const Array& items, bool animated) {
  buttonsFade |= animated;
  setLeftBarButtonItems(items);
}
void UINavigationItem::setRightBarButtonItemsAnimated(const Array& items, bool animated) {
  buttonsFade |= animated;
  setRightBarButtonItems(items);
}
