// What is copied in a web page goes to the device's pasteboard. The browser's own is one that nobody else sees.
#pragma once
#include "platform/UIKit/WebPages/WebPagePart.h"

class PageClipboard : public WebPagePart {
  OBJECT(PageClipboard, WebPagePart)
  void windowOpens() override;
  void hears(const std::string& event, const Dictionary& values) override;
};
