// A feed source that loads its pages with web requests. The request for each page is created by `requestBlock` or by
// the delegate.
#pragma once
#include "framework/Classes/Foundation/Public/Document/QWFeedSource.h"
#include "framework/Classes/Network/QWWebRequest.h"

class QWWebSource;

class QWWebSourceDelegate {
 public:
  virtual Ref<QWWebRequest> webSourceRequestForRange(const Ref<QWWebSource>& source, NSRange range) = 0;
  // Converts the value of a response to the items of the page.
  virtual Array webSourceTransform(const Ref<QWWebSource>& source, const Object& value) = 0;
  virtual void webSourceDidSuccess(const Ref<QWWebSource>& source) = 0;
  virtual void webSourceDidFailWithError(const Ref<QWWebSource>& source, const Ref<NSError>& error);

 protected:
  ~QWWebSourceDelegate() = default;
};

inline constexpr char QWWebSourceErrorDomain[] = "QWWebSourceErrorDomain";
// Keys in the user info of errors from this domain: a description, the value that was received instead of a list, and
// the original error.
inline constexpr char QWWebSourceErrorCauseKey[] = "cause";
inline constexpr char QWWebSourceErrorResultKey[] = "result";
inline constexpr char QWWebSourceErrorReasonKey[] = "reason";
inline constexpr char QWWebSourceErrorNotification[] = "QWWebSourceErrorNotification";

using QWWebSourceRequestBlock = std::function<Ref<QWWebRequest>(NSRange range)>;
using QWWebSourceCompletionBlock = std::function<void(const Object& value, const Ref<NSError>& error)>;

class QWWebSource : public QWFeedSource {
  OBJECT(QWWebSource, QWFeedSource)
  void dealloc() override;

  PROPERTY(QWWebSourceRequestBlock, requestBlock, setRequestBlock)
  // Called for each page and each failure if there is no delegate. A delegate that doesn't override
  // `webSourceDidFailWithError` leaves failures to this block, too.
  PROPERTY(QWWebSourceCompletionBlock, completionBlock, setCompletionBlock)
  PROPERTY(Weak<QWWebSourceDelegate>, webSourceDelegate, setWebSourceDelegate)
  PROPERTY(Ref<QWWebRequest>, request, setRequest)  // of the page that is being loaded
  PROPERTY(bool, hasFailed, setHasFailed)  // true from a failure or a long delay until the next page has arrived

  bool fetchRange(NSRange range) override;
  void cancelFetch() override;
  void reset() override;

  // Called on the main thread when a request has ended. After a failure, the same range can be fetched again.
  virtual void didReceiveValue(const Object& value);
  virtual void didFailWithError(const Ref<NSError>& error);

 private:
  Ref<QWWebRequest> requestForRange(NSRange range);
  void endFetch();
};
