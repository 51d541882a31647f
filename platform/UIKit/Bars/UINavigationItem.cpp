#include "platform/UIKit/Bars/UINavigationItem.h"

IMPLEMENT(UINavigationItem)

void UINavigationItem::init(const String& title) {
  init();
  setTitle(title);
}
