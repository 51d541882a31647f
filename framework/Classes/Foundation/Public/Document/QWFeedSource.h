// Fetches the objects of a long list page by page.
#pragma once
#include "platform/Runtime/Exchange.h"
#include "platform/Runtime/Values/Values.h"

class NSError;
class QWFeedSource;

class QWFeedSourceDelegate {
 public:
  // `range` is the page's position in the list and its number of objects.
  virtual void feedSourceDidFetchItemsRange(const Ref<QWFeedSource>&, const Array& /*items*/, NSRange) {}
  virtual void feedSourceDidFailWithError(const Ref<QWFeedSource>&, const Ref<NSError>&) {}

 protected:
  ~QWFeedSourceDelegate() = default;
};

// Starts to fetch the objects in the range. When they arrive, they must be passed to addItems().
using QWFeedSourceFetchBlock = std::function<void(const Ref<QWFeedSource>&, NSRange)>;

class QWFeedSource : public NSObject {
  OBJECT(QWFeedSource, NSObject)
  PROPERTY(Weak<QWFeedSourceDelegate>, delegate, setDelegate)
  PROPERTY(bool, hasMore, setHasMore)         // false after a page with fewer objects than requested
  ACCESSORS(bool, isFetching, setIsFetching)  // until the page arrives or the fetch is cancelled
  PROPERTY(NSRange, range, setRange)          // the last requested range
  PROPERTY(QWFeedSourceFetchBlock, fetchBlock, setFetchBlock)

  QWFeedSource();
  void init() override;
  virtual void postInit() {}

  virtual bool fetchRange(NSRange range);  // returns false if another fetch is running or there are no more objects
  virtual void cancelFetch();
  int numberOfFetches() const {
    return fetchCount_;
  }                      // changes with each fetch and reset, so it identifies the current fetch
  virtual void reset();  // ends the current fetch, and sets hasMore
  virtual void addItems(const Array& items);
  OPERATION("addItems:", addItems)

  // Returns whether `object` is the delegate. Also works while the object is being destroyed.
  bool hasDelegate(const NSObject& object) const { return delegate_.pointsTo(&object); }

 private:
  bool isFetching_ = false;
  int fetchCount_ = 0;
};
EXCHANGEABLE(&QWFeedSource::addItems)
EXCHANGEABLE(&QWFeedSource::reset)
