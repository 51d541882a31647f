// Asks a list's source on behalf of a screen: for what it still wants when a fetch has ended or the list has changed,
// and again after a failure, first soon, then less often. Whoever shows the list uses the source that the document has
// for its key, and takes over another one that somebody registers.
#pragma once
#include "app/Classes/Framework/GrowingPause.h"
#include "framework/Classes/Foundation/Public/Document/QWFeedSource.h"

class QVDFeedScreen {
 public:
  virtual bool isShown() const = 0;
  virtual void fetchItemsIfNeeded() = 0;                            // if it wants any
  virtual void feedHasChanged() = 0;                                // something is being fetched, or has come
  virtual void replaceSource(const Ref<QWFeedSource>& source) = 0;  // with the same list

 protected:
  ~QVDFeedScreen() = default;
};

class QVDFeedFollower : public NSObject {
  OBJECT(QVDFeedFollower, NSObject)
  void init() override {}
  void init(const Ref<QVDFeedScreen>& screen) { screen_ = screen; }  // which owns it
  void dealloc() override;

  void observeSource(const Ref<QWFeedSource>& source);  // or none: the screen goes, and nothing is asked any more
  void scheduleFetch();                                 // when this turn of the run loop is over
  // Its patience begins anew, also with the viewer's return to the application, and the network's. A catalogue that had
  // nothing for the list may have something now.
  void resumeFetching();

  void fetchItems();
  void reportTimeout();  // the viewer hears of it, and it is still welcome
  void retryAfterFailure(const Object& notification);
  OPERATION("ask", ask)
  OPERATION("missAnswer", missAnswer)
  OPERATION("screenAppears", screenAppears)
  OPERATION("sourceHasFailed:", sourceHasFailed)

 private:
  void scheduleFetchAfter(double seconds);
  void restartTimeout();
  void notifyScreen();
  void scheduleFetchIfIdle();
  void switchToCurrentSource();

  Weak<QVDFeedScreen> screen_;
  Ref<QWFeedSource> source_;
  GrowingPause retryDelay_;
  bool isRetryScheduled_ = false;  // after a failure
};
