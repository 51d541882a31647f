#include "platform/UIKit/WebPages/PageFilms.h"

#include "platform/Runtime/Values/Values.h"

IMPLEMENT(PageFilms)

// This event has the status even if the server refuses a film with a text. The other events report no response then.
void PageFilms::hears(const std::string& event, const Dictionary& values) {
  auto request = textIn(values, "requestId");
  if (event == "Network.requestWillBeSent" && textIn(values, "type") == "Media") latest_ = request;
  if (event != "Network.responseReceivedExtraInfo" || request != latest_) return;
  auto status = as<NSNumber>(values["statusCode"]);
  auto owner = owner_.get();
  if (owner && status && status->integerValue() >= 400) owner->pageIsRefusedFilm(status->integerValue());
}
