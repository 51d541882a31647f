#include "platform/UIKit/WebPages/WebPagePart.h"

#include <chrono>

IMPLEMENT(WebPagePart)

void WebPagePart::init(const Ref<BrowserWindow>& window, const Ref<WebPageOwner>& owner) {
  window_ = window;
  owner_ = owner;
  window->addListener(this);
}

double WebPagePart::now() {
  return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}
