// Notifies the owner when a server refuses a film or sound within a web page. The page itself isn't told the reason.
#pragma once
#include "platform/UIKit/WebPages/WebPagePart.h"

class PageFilms : public WebPagePart {
  OBJECT(PageFilms, WebPagePart)
  void pageArrives() override { latest_ = ""; }  // ignores late responses to the previous page
  void hears(const std::string& event, const Dictionary& values) override;

 private:
  std::string latest_;  // the browser's ID of the latest request for a film or sound
};
