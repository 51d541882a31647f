#include "platform/UIKit/WebPages/PageFilms.h"

IMPLEMENT(PageFilms)

void PageFilms::requestWillBeSent(const SentRequest& request) {
  if (request.isMedia) latestRequest_ = request.id;
}
void PageFilms::statusDidArrive(const std::string& request, int64_t status) {
  auto owner = owner_.get();
  if (owner && request == latestRequest_ && status >= 400) owner->serverDidRefuseFilm(status);
}
