// Hears whether servers refuse the films and sounds within a web page, which isn't told why they don't come.
#pragma once
#include "platform/UIKit/WebPages/WebPagePart.h"

class PageFilms : public WebPagePart {
  OBJECT(PageFilms, WebPagePart)
  void pageArrives() override { latest_ = ""; }  // what servers still say to the former one is nothing to this one
  void hears(const std::string& event, const Dictionary& values) override;

 private:
  std::string latest_;  // the name of what was asked for last
};
