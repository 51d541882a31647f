#include "platform/UIKit/WebPages/WebPagePart.h"

IMPLEMENT(WebPagePart)

void WebPagePart::init(const Ref<BrowserWindow>& window, const Ref<WebPageOwner>& owner) {
  window_ = window;
  owner_ = owner;
  window->tell(this);
}
