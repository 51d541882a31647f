#include "platform/UIKit/Bars/UITabBarItem.h"

IMPLEMENT(UITabBarItem)

void UITabBarItem::init(const String& title, const Ref<UIImage>& image, int64_t tag) {
  super::init();
  setTitle(title);
  setImage(image);
  setTag(tag);
}
