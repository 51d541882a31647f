#include "app/Classes/Library/CaptionsFetcher.h"

#include "app/Classes/Framework/QVDWebRequest.h"
#include "app/Classes/Framework/ZUVOdeDelegateMessageHandler.h"
#include "app/Classes/Library/QVDWebService.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectInvocation.h"
#include "platform/Foundation/NSNotificationCenter.h"

IMPLEMENT(CaptionsFetcher)

void CaptionsFetcher::init(const Ref<NSURL>& url, Completion completion) {
  url_ = url;
  completion_ = std::move(completion);
  NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(
      this, "networkDidChange", kNetworkReachabilityChangedNotification, nullptr);
  fetch();
}
void CaptionsFetcher::networkDidChange() {
  retryDelay_.reset();
  fetch();
}
// Does nothing without a network, since a request would show the alert for a missing connection.
void CaptionsFetcher::fetch() {
  if (!isWaiting_ || !(url_->isFileURL() || ZUVOdeDelegateMessageHandler::isOnline())) return;
  isWaiting_ = false;
  cancelPeformBlock(this);
  auto onResult = [weak = Weak<CaptionsFetcher>(this)](auto& captions, auto& error) {
    if (auto self = weak.get()) captions ? self->completion_(captions) : self->retryLater(error);
  };
  QVDWebService::fetchMovieCaptionsForFilmWithURLCompletionBlock(url_, onResult);
}
void CaptionsFetcher::retryLater(const Ref<NSError>& failure) {
  isWaiting_ = true;
  auto delay = retryDelay_.nextDelay();
  bool isDenied = !failure || QVDWebRequest::isPermanentFailure(failure->code());
  if (isDenied && delay == GrowingPause::longest) return;
  performBlockAfterDelay(
      this, [this] { fetch(); }, delay);
}
