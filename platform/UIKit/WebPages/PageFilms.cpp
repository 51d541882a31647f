#include "platform/UIKit/WebPages/PageFilms.h"

#include "platform/Runtime/Values/Values.h"

IMPLEMENT(PageFilms)

// Where a server says in words that it refuses a film, other events tell of no answer at all.
void PageFilms::hears(const std::string& event, const Dictionary& values) {
  auto request = textIn(values, "requestId");
  if (event == "Network.requestWillBeSent" && textIn(values, "type") == "Media") latest_ = request;
  if (event != "Network.responseReceivedExtraInfo" || request != latest_) return;
  auto status = as<NSNumber>(values["statusCode"]);
  auto owner = owner_.get();
  if (owner && status && status->integerValue() >= 400) owner->pageIsRefusedFilm(status->integerValue());
}
