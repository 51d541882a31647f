// Fetches the captions of a film, from the web or from a file. Without a network, it waits for one. After a failure, it
// tries again with growing delays, but gives up after a few denials, until the network changes.
#pragma once
#include "app/Classes/Framework/GrowingPause.h"
#include "app/Classes/Records/MovieCaption.h"
#include "platform/Foundation/NSError.h"
#include "platform/Foundation/Web/NSURL.h"

class CaptionsFetcher : public NSObject {
  OBJECT(CaptionsFetcher, NSObject)
  using Completion = std::function<void(const Ref<MovieCaption>& captions)>;
  void init() override {}
  void init(const Ref<NSURL>& url, Completion completion);  // begins at once

  void networkDidChange();
  OPERATION("networkDidChange", networkDidChange)

 private:
  void fetch();
  void retryLater(const Ref<NSError>& failure);

  Ref<NSURL> url_;
  Completion completion_;
  GrowingPause retryDelay_;
  bool isWaiting_ = true;  // for the next attempt
};
