// Fetches the texts of a film in the current language. After a failure, it tries again with growing delays, but gives
// up after a few denials. Without a network, it does nothing.
#pragma once
#include "app/Classes/Framework/GrowingPause.h"
#include "app/Classes/Library/QVDWebService.h"

class FilmTextFetcher : public NSObject {
  OBJECT(FilmTextFetcher, NSObject)
  void init() override {}
  void init(const Ref<QVDMovie>& film);  // begins at once

 private:
  void fetch();
  void retryLater(QVDWebService::Description failure);

  Weak<QVDMovie> film_;
  Ref<QWFeedSource> source_;  // of the running or last request
  GrowingPause retryDelay_;
};
