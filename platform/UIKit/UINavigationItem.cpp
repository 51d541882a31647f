#include "platform/UIKit/UINavigationItem.h"

IMPLEMENT(UINavigationItem)

void UINavigationItem::init(const String& title) {
  init();
  setTitle(title);
}
