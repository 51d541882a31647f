// Where a web page leads besides its own window: to new ones, and to files for keeping. What the viewer wants to see
// there shows in the page's own, and forms reach their server with all that they send.
#pragma once
#include <set>

#include "platform/UIKit/WebPages/WebPagePart.h"

class PageWindows : public WebPagePart {
  OBJECT(PageWindows, WebPagePart)
  void pageArrives() override { keep(""); }
  void hears(const std::string& event, const Dictionary& values) override;

 private:
  void opens(const Dictionary& values);
  void isThere(const Dictionary& window);
  void asks(const Dictionary& values);
  void askAgain(const std::string& frame, const Dictionary& request);
  void keep(const std::string& window);

  String wanted_;  // the address of the one that comes next, if the viewer wants it
  struct {
    std::string name, opener;
  } latest_;                     // which is empty, and may be told later where to go
  std::set<std::string> loads_;  // of the page's own window. What is offered for keeping is none of them
};
