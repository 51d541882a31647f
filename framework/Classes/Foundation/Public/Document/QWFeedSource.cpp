#include "framework/Classes/Foundation/Public/Document/QWFeedSource.h"

#include "platform/Foundation/RunLoops/NSThread.h"
#include "platform/Runtime/Exchangeable.h"
#include "platform/Runtime/KeepAlive.h"

IMPLEMENT(QWFeedSource)

QWFeedSource::QWFeedSource() { awaitsInit_ = true; }
void QWFeedSource::init() {
  awaitsInit_ = false;
  reset();
  postInit();
}

bool QWFeedSource::isFetching() const { return isFetching_; }
void QWFeedSource::setIsFetching(bool isFetching) {
  if (isFetching && !NSThread::isMainThread()) assertionFailure("A feed source must fetch on the main thread");
  fetchCount_ += isFetching && !isFetching_;
  write<Retain>(isFetching_, isFetching, "isFetching");
}

bool QWFeedSource::fetchRange(NSRange range) {
  if (isFetching() || !hasMore()) return false;
  KeepAlive alive(this);
  setRange(range);
  setIsFetching(true);
  if (auto fetch = fetchBlock()) fetch(this, range);
  return true;
}
void QWFeedSource::cancelFetch() { setIsFetching(false); }
void QWFeedSource::reset() {
  exchangeable<&QWFeedSource::reset>(*this, [&] {
    ++fetchCount_;
    setHasMore(true);
    setIsFetching(false);
  });
}

void QWFeedSource::addItems(const Array& items) {
  if (!NSThread::isMainThread()) assertionFailure("Items must be added to a feed source on the main thread");
  exchangeable<&QWFeedSource::addItems>(
      *this,
      [&](const Array& items) {
        KeepAlive alive(this);
        int fetch = fetchCount_;
        auto page = items ? items : make<NSArray>();
        if (auto to = delegate()) to->feedSourceDidFetchItemsRange(this, page, {range().location, page->count()});
        if (fetch != fetchCount_) return;  // the delegate has started another fetch or reset the source
        setHasMore(page->count() >= range().length);
        setIsFetching(false);
      },
      items);
}
