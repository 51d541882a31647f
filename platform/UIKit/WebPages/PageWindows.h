// Handles the windows that a web page opens. A window that the viewer has asked for, such as by tapping a link, is
// shown in front of the page. All others are refused.
#pragma once
#include "platform/UIKit/WebPages/PageLoads.h"

class PageWindows : public WebPagePart {
  OBJECT(PageWindows, WebPagePart)
  void init() override {}
  void init(const Ref<BrowserWindow>& window, const Ref<WebPageOwner>& owner, const Ref<PageLoads>& loads);
  void windowOpens() override;
  void hears(const std::string& event, const Dictionary& values) override;

 private:
  void handleOpenedWindow(const Dictionary& opened);

  Ref<PageLoads> loads_;
  String wanted_;  // the address of the window about to open; null if the viewer hasn't asked for it
};
