// The windows that a web page opens. Those that the viewer wants show in front of it.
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
  String wanted_;  // the address of the one that comes next, if the viewer wants it
};
