// The base class for the parts of a web page. Each observes the page's window, and notifies the view that shows the
// page.
#pragma once
#include "platform/UIKit/WebPages/BrowserWindow.h"
#include "platform/UIKit/WebPages/WebPageOwner.h"

class WebPagePart : public NSObject, public BrowserListener {
  OBJECT(WebPagePart, NSObject)
  void init() override {}
  void init(const Ref<BrowserWindow>& window, const Ref<WebPageOwner>& owner);

 protected:
  static double now();  // in seconds since 1970, by the same clock as the browser's

  Ref<BrowserWindow> window_;
  Weak<WebPageOwner> owner_;
};
