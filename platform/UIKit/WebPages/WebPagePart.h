// The base of what belongs to a web page: it hears of the page's window, and speaks to who shows the page.
#pragma once
#include "platform/UIKit/WebPages/BrowserWindow.h"
#include "platform/UIKit/WebPages/WebPageOwner.h"

class WebPagePart : public NSObject, public BrowserWindow::Listener {
  OBJECT(WebPagePart, NSObject)
  void init() override {}
  void init(const Ref<BrowserWindow>& window, const Ref<WebPageOwner>& owner);

 protected:
  Ref<BrowserWindow> window_;
  Weak<WebPageOwner> owner_;
};
