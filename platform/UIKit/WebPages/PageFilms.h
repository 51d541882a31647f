// Notifies the owner when a server refuses a film or sound within a web page. Scripts of the page can't learn the
// reason.
#pragma once
#include "platform/UIKit/WebPages/WebPagePart.h"

class PageFilms : public WebPagePart {
  OBJECT(PageFilms, WebPagePart)
  void pageDidChange() override { latestRequest_ = ""; }  // ignores late responses to the previous page
  void requestWillBeSent(const SentRequest& request) override;
  void statusDidArrive(const std::string& request, int64_t status) override;

 private:
  std::string latestRequest_;  // the browser's ID of the latest request for a film or sound
};
