// The windows that a web page opens: what the user wants to see there shows in its own.
#pragma once
#include "platform/UIKit/WebPages/WebPagePart.h"

class PageWindows : public WebPagePart {
  OBJECT(PageWindows, WebPagePart)
  void hears(const std::string& event, const Dictionary& values) override;
};
