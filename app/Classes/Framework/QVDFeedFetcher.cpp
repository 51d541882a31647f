#include "app/Classes/Framework/QVDFeedFetcher.h"

#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Network/QWWebSource.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/Web/NetworkReachability.h"
#include "platform/UIKit/Application/UIApplication.h"

IMPLEMENT(QVDFeedFetcher)

void QVDFeedFetcher::dealloc() {
  observeSource(nullptr);
  super::dealloc();
}

void QVDFeedFetcher::observeSource(const Ref<QWFeedSource>& source) {
  auto& center = *NSNotificationCenter::defaultCenter();
  center.removeObserver(this);
  clearBindingsContext(this);
  cancelPreviousPerformRequestsWithTarget(self());
  isRetryScheduled_ = false;
  source_ = source;
  if (!source) return;
  center.addObserverSelectorNameObject(this, "retryAfterFailure:", QWWebSourceErrorNotification, source);
  for (auto name : {UIApplicationWillEnterForegroundNotification, kNetworkReachabilityChangedNotification})
    center.addObserverSelectorNameObject(this, "resumeFetching", name, nullptr);
  QWBindingsContext context(this);
  bindWithBlock(source, "isFetching", [this](auto&) {
    restartTimeout();
    reportFeedChange();
    scheduleFetchIfIdle();
  });
  bindWithBlock(source, "currentIndex", [this](auto&) {
    retryDelay_.reset();
    reportFeedChange();
    scheduleFetchIfIdle();
  });
  if (auto document = feedDocument(*source))
    bindWithBlock(Object(document), "dataSources", [this](auto&) { switchToCurrentSource(); });
  restartTimeout();
}
void QVDFeedFetcher::reportFeedChange() {
  if (auto screen = screen_.get()) screen->feedHasChanged();
}
void QVDFeedFetcher::switchToCurrentSource() {
  auto document = feedDocument(*source_);
  auto registered = document ? document->dataSourceForKey(objectsKey(*source_)) : nullptr;
  if (!registered || registered == source_) return;
  observeSource(registered);
  if (auto screen = screen_.get()) screen->replaceSource(registered);
  scheduleFetch();
}

// Reports a failure after 15 seconds without a response, because the network's own timeout can take minutes.
void QVDFeedFetcher::restartTimeout() {
  constexpr double patience = 15;
  cancelPreviousPerformRequestsWithTargetSelectorObject(self(), "reportTimeout", nullptr);
  if (source_->isFetching()) performSelectorWithObjectAfterDelay(self(), "reportTimeout", nullptr, patience);
}
void QVDFeedFetcher::reportTimeout() {
  if (auto web = as<QWWebSource>(source_)) web->setHasFailed(true);
  reportFeedChange();
}

void QVDFeedFetcher::scheduleFetchIfIdle() {
  if (source_ && !source_->isFetching() && !isRetryScheduled_) scheduleFetch();
}
void QVDFeedFetcher::retryAfterFailure(const Object&) {
  if (auto screen = screen_.get(); !screen || !screen->isShown() || isRetryScheduled_) return;
  scheduleFetchAfter(retryDelay_.nextDelay());
  isRetryScheduled_ = true;
}
void QVDFeedFetcher::resumeFetching() {
  retryDelay_.reset();
  if (is<QWWebSource>(source_) && !items(source_)->count()) source_->setHasMore(true);
  scheduleFetch();
}
void QVDFeedFetcher::scheduleFetch() { scheduleFetchAfter(0); }
void QVDFeedFetcher::scheduleFetchAfter(double seconds) {
  cancelPreviousPerformRequestsWithTargetSelectorObject(self(), "fetchItems", nullptr);
  performSelectorWithObjectAfterDelay(self(), "fetchItems", nullptr, seconds);
}
void QVDFeedFetcher::fetchItems() {
  isRetryScheduled_ = false;
  if (auto screen = screen_.get(); source_ && screen && screen->isShown()) screen->fetchItemsIfNeeded();
}
