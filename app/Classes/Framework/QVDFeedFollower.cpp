#include "app/Classes/Framework/QVDFeedFollower.h"

#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Network/QWWebSource.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/Web/NetworkReachability.h"
#include "platform/UIKit/Application/UIApplication.h"

IMPLEMENT(QVDFeedFollower)

void QVDFeedFollower::dealloc() {
  follow(nullptr);
  super::dealloc();
}

void QVDFeedFollower::follow(const Ref<QWFeedSource>& source) {
  auto& center = *NSNotificationCenter::defaultCenter();
  center.removeObserver(this);
  clearBindingsContext(this);
  cancelPreviousPerformRequestsWithTarget(self());
  waits_ = false;
  source_ = source;
  if (!source) return;
  center.addObserverSelectorNameObject(this, "sourceHasFailed:", QWWebSourceErrorNotification, source);
  for (auto name : {UIApplicationWillEnterForegroundNotification, kNetworkReachabilityChangedNotification})
    center.addObserverSelectorNameObject(this, "screenAppears", name, nullptr);
  QWBindingsContext context(this);
  bindWithBlock(source, "isFetching", [this](auto&) {
    awaitAnswer();
    tellScreen();
    askWhenIdle();
  });
  bindWithBlock(source, "currentIndex", [this](auto&) {
    pause_.beginAnew();
    tellScreen();
    askWhenIdle();
  });
  if (auto document = feedDocument(*source))
    bindWithBlock(Object(document), "dataSources", [this](auto&) { lookForAnotherSource(); });
  awaitAnswer();
}
void QVDFeedFollower::tellScreen() {
  if (auto screen = screen_.get()) screen->feedHasChanged();
}
void QVDFeedFollower::lookForAnotherSource() {
  auto document = feedDocument(*source_);
  auto registered = document ? document->dataSourceForKey(objectsKey(*source_)) : nullptr;
  if (!registered || registered == source_) return;
  follow(registered);
  if (auto screen = screen_.get()) screen->takeOverSource(registered);
  askLater();
}

// It may take minutes until a silent network counts as a failure.
void QVDFeedFollower::awaitAnswer() {
  constexpr double patience = 15;
  cancelPreviousPerformRequestsWithTargetSelectorObject(self(), "missAnswer", nullptr);
  if (source_->isFetching()) performSelectorWithObjectAfterDelay(self(), "missAnswer", nullptr, patience);
}
void QVDFeedFollower::missAnswer() {
  if (auto web = as<QWWebSource>(source_)) web->setHasFailed(true);
  tellScreen();
}

void QVDFeedFollower::askWhenIdle() {
  if (source_ && !source_->isFetching() && !waits_) askLater();
}
void QVDFeedFollower::sourceHasFailed(const Object&) {
  if (auto screen = screen_.get(); !screen || !screen->isShown() || waits_) return;
  askIn(pause_.next());
  waits_ = true;
}
void QVDFeedFollower::screenAppears() {
  pause_.beginAnew();
  if (is<QWWebSource>(source_) && !items(source_)->count()) source_->setHasMore(true);
  askLater();
}
void QVDFeedFollower::askLater() { askIn(0); }
void QVDFeedFollower::askIn(double seconds) {
  cancelPreviousPerformRequestsWithTargetSelectorObject(self(), "ask", nullptr);
  performSelectorWithObjectAfterDelay(self(), "ask", nullptr, seconds);
}
void QVDFeedFollower::ask() {
  waits_ = false;
  if (auto screen = screen_.get(); source_ && screen && screen->isShown()) screen->askForMore();
}
