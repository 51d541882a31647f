// A feed source whose pages come from web requests. Whoever makes it says which request brings a range, by a block or
// as its delegate.
#pragma once
#include "framework/Classes/Foundation/Public/Document/QWFeedSource.h"
#include "framework/Classes/Network/QWWebRequest.h"

class QWWebSource;

class QWWebSourceDelegate {
 public:
  virtual Ref<QWWebRequest> webSourceRequestForRange(const Ref<QWWebSource>& source, NSRange range) = 0;
  virtual Array webSourceTransform(const Ref<QWWebSource>& source, const Object& value) = 0;  // into the page's items
  virtual void webSourceDidSuccess(const Ref<QWWebSource>& source) = 0;
  virtual void webSourceDidFailWithError(const Ref<QWWebSource>& source, const Ref<NSError>& error);

 protected:
  ~QWWebSourceDelegate() = default;
};

inline constexpr char QWWebSourceErrorDomain[] = "QWWebSourceErrorDomain";
// In the user info of its errors: a text, what came in place of a list, and the error that was the reason for that.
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
  PROPERTY(QWWebSourceCompletionBlock, completionBlock, setCompletionBlock)  // told of each page, unless a delegate is
  PROPERTY(Weak<QWWebSourceDelegate>, webSourceDelegate, setWebSourceDelegate)
  PROPERTY(Ref<QWWebRequest>, request, setRequest)  // of the page that is being fetched
  PROPERTY(bool, hasFailed, setHasFailed)           // no page has come since the last failure, or a long silence

  bool fetchRange(NSRange range) override;
  void cancelFetch() override;
  void reset() override;

  // A page's end, on the main thread. After a failure the same range can be fetched again.
  virtual void didReceiveValue(const Object& value);
  virtual void didFailWithError(const Ref<NSError>& error);

 private:
  Ref<QWWebRequest> requestForRange(NSRange range);
  void endFetch();
};
