// Keeps fetching from a feed source for the screen that shows its list. After each fetch and each change of the list,
// the screen may fetch more. After a failure, it tries again with growing delays. If the document gets another source
// for the same list, the screen switches to that source.
#pragma once
#include "app/Classes/Framework/GrowingPause.h"
#include "framework/Classes/Foundation/Public/Document/QWFeedSource.h"

class QVDFeedScreen {
 public:
  virtual bool isShown() const = 0;
  virtual void fetchItemsIfNeeded() = 0;  // if the screen shows fewer than it needs
  virtual void feedHasChanged() = 0;      // a fetch has started, ended or timed out, or the list has changed
  virtual void replaceSource(const Ref<QWFeedSource>& source) = 0;  // the new source fills the same list

 protected:
  ~QVDFeedScreen() = default;
};

class QVDFeedFetcher : public NSObject {
  OBJECT(QVDFeedFetcher, NSObject)
  void init() override {}
  void init(const Ref<QVDFeedScreen>& screen) { screen_ = screen; }  // the screen owns this object
  void dealloc() override;

  void observeSource(const Ref<QWFeedSource>& source);  // null stops observing and cancels scheduled fetches
  void scheduleFetch();                                 // in the next pass of the run loop
  // Fetches again at once and resets the delay between retries. Also called when the application returns to the
  // foreground and when the network changes. A web source whose list is empty is tried again, even if it had reported
  // that there is no more.
  void resumeFetching();

  void fetchItems();
  void reportTimeout();  // a late response is still accepted
  void retryAfterFailure(const Object& notification);
  OPERATION("fetchItems", fetchItems)
  OPERATION("reportTimeout", reportTimeout)
  OPERATION("resumeFetching", resumeFetching)
  OPERATION("retryAfterFailure:", retryAfterFailure)

 private:
  void scheduleFetchAfter(double seconds);
  void restartTimeout();
  void reportFeedChange();
  void scheduleFetchIfIdle();
  void switchToCurrentSource();

  Weak<QVDFeedScreen> screen_;
  Ref<QWFeedSource> source_;
  GrowingPause retryDelay_;
  bool isRetryScheduled_ = false;
};
