// The windows that a web page opens. What the viewer wants to see there shows in the page's own: links, and forms with
// all that they send.
#pragma once
#include "platform/UIKit/WebPages/WebPagePart.h"

class PageWindows : public WebPagePart {
  OBJECT(PageWindows, WebPagePart)
  void pageArrives() override { keep(""); }
  void hears(const std::string& event, const Dictionary& values) override;

 private:
  void opens(const Dictionary& values);
  void isThere(const Dictionary& values);
  void asks(const Dictionary& values);
  void keep(const std::string& window);

  bool isWanted_ = false;  // the one that comes next
  struct {
    std::string name, opener;
  } latest_;  // which is empty, and may be told later where to go
};
