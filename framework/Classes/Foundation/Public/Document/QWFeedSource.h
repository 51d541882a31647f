// Delivers the objects of a long list page by page, whenever more of them are asked for.
#pragma once
#include "platform/Runtime/Exchange.h"
#include "platform/Runtime/Values/Values.h"

class NSError;
class QWFeedSource;

class QWFeedSourceDelegate {
 public:
  // The range tells where the page goes and how many objects it has.
  virtual void feedSourceDidFetchItemsRange(const Ref<QWFeedSource>&, const Array& /*items*/, NSRange) {}
  virtual void feedSourceDidFailWithError(const Ref<QWFeedSource>&, const Ref<NSError>&) {}

 protected:
  ~QWFeedSourceDelegate() = default;
};

// Fetches the range, and some time later hands its objects to addItems.
using QWFeedSourceFetchBlock = std::function<void(const Ref<QWFeedSource>&, NSRange)>;

class QWFeedSource : public NSObject {
  OBJECT(QWFeedSource, NSObject)
  PROPERTY(Weak<QWFeedSourceDelegate>, delegate, setDelegate)
  PROPERTY(bool, hasMore, setHasMore)         // false once a page came with fewer objects than asked for
  ACCESSORS(bool, isFetching, setIsFetching)  // until the page is there, or the fetch was cancelled
  PROPERTY(NSRange, range, setRange)          // the last one that was asked for
  PROPERTY(QWFeedSourceFetchBlock, fetchBlock, setFetchBlock)

  QWFeedSource();
  void init() override;
  virtual void postInit() {}

  virtual bool fetchRange(NSRange range);  // false: refused, as a fetch is under way or there is no more
  virtual void cancelFetch();
  int numberOfFetches() const { return fetchCount_; }  // tells one from the next
  virtual void reset();                                // there may be more again
  virtual void addItems(const Array& items);
  OPERATION("addItems:", addItems)

  // Also while that object is dying.
  bool hasDelegate(const NSObject& object) const { return delegate_.pointsTo(&object); }

 private:
  bool isFetching_ = false;
  int fetchCount_ = 0;
};
EXCHANGEABLE(&QWFeedSource::addItems)
EXCHANGEABLE(&QWFeedSource::reset)
