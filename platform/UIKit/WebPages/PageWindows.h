// Handles the windows that a web page opens. A window that the viewer has asked for, such as by tapping a link, is
// shown in front of the page. If its address is one such as "mailto:", another program opens that instead. All other
// windows are refused.
#pragma once
#include "platform/UIKit/WebPages/PageLoads.h"

class PageWindows : public WebPagePart {
  OBJECT(PageWindows, WebPagePart)
  void setLoads(const Ref<PageLoads>& loads) { loads_ = loads; }
  // Shows a window that `opener` has opened with this address. Returns false if the view has gone or has too many
  // pages in front.
  std::function<bool(const OpenedWindow& opened, const BrowserWindow& opener, const std::string& url)> showInFront;

  void windowWillOpen() override;
  void pageWillOpenWindow(const std::string& url, bool hasUserGesture) override;
  void pageDidOpenWindow(const OpenedWindow& opened) override;

 private:
  Ref<PageLoads> loads_;
  std::optional<std::string> wantedURL_;  // of the window that is about to open, if the viewer has asked for it
};
