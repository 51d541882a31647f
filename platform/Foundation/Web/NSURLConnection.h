// One exchange: a request, and everything that comes back. Redirects are followed; the delegate hears of all else.
#pragma once
#include <mutex>
#include <optional>

#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Foundation/RunLoops/PendingCalls.h"
#include "platform/Foundation/Web/NSURLAuthenticationChallenge.h"
#include "platform/Foundation/Web/NSURLCache.h"
#include "platform/Foundation/Web/NSURLError.h"
#include "platform/Foundation/Web/NSURLRequest.h"
#include "platform/Foundation/Web/NSURLResponse.h"

class NSURLConnection;
class WebTransfer;

// Told in this order, each on the connection's run loop; exactly one of the last two ends it.
class NSURLConnectionDelegate {
 public:
  virtual void connectionDidReceiveAuthenticationChallenge(const Ref<NSURLConnection>& connection,
                                                           const Ref<NSURLAuthenticationChallenge>& challenge);
  virtual void connectionDidReceiveResponse(const Ref<NSURLConnection>&, const Ref<NSURLResponse>&) {}
  virtual void connectionDidReceiveData(const Ref<NSURLConnection>&, const Data&) {}
  virtual void connectionDidFinishLoading(const Ref<NSURLConnection>&) {}
  virtual void connectionDidFailWithError(const Ref<NSURLConnection>&, const Ref<NSError>&) {}

 protected:
  ~NSURLConnectionDelegate() = default;
};

class NSURLConnection : public NSObject, public NSURLAuthenticationChallengeSender {
  OBJECT(NSURLConnection, NSObject)
  // Not started yet. The connection ends with its last owner, without a word.
  void init(const Ref<NSURLRequest>& request, const Ref<NSURLConnectionDelegate>& delegate);
  void dealloc() override { cancel(); }

  void scheduleInRunLoopForMode(const Ref<NSRunLoop>& loop, Key mode);  // the starting thread's default mode, if never
  void start();
  void cancel();                                     // nothing is told any more, whichever thread this is called on
  bool isFromCache() const { return isFromCache_; }  // what it has told was kept from an earlier answer

  void useCredentialForAuthenticationChallenge(const Ref<NSURLCredential>& credential,
                                               const Ref<NSURLAuthenticationChallenge>& challenge) override;
  void continueWithoutCredentialForAuthenticationChallenge(const Ref<NSURLAuthenticationChallenge>& challenge) override;
  void cancelAuthenticationChallenge(const Ref<NSURLAuthenticationChallenge>& challenge) override;

 private:
  using Transfer = std::shared_ptr<WebTransfer>;

  void sendRequest(const Ref<NSURLCredential>& credential = nullptr);
  void deliverCachedResponse(const Ref<NSCachedURLResponse>& answer);
  std::function<void(const Transfer&)> arrivalCallback();
  void endTransfer();
  Transfer currentTransfer() const;
  bool isCurrentTransfer(const Transfer& transfer) const { return transfer && transfer == currentTransfer(); }
  void failWithError(const Ref<NSError>& error);

  void processReceivedData(const Transfer& transfer);
  bool processHead(const Transfer& transfer);
  void processBody(const Transfer& transfer);
  bool followRedirect(const Ref<NSHTTPURLResponse>& response);
  bool challengeDelegate(const Ref<NSHTTPURLResponse>& response);
  void answerChallenge(const Ref<NSURLAuthenticationChallenge>& challenge, std::function<void(const Transfer&)> how);

  void scheduleTimeoutCheck(const Transfer& transfer, int64_t since);
  void checkTimeout(const Transfer& transfer);

  Ref<NSURLRequest> request_;
  Weak<NSURLConnectionDelegate> delegate_;
  Ref<NSRunLoop> loop_;
  Array modes_;
  int redirectCount_ = 0, challengeCount_ = 0;
  Ref<NSURLAuthenticationChallenge> pendingChallenge_;  // while it has no answer
  Ref<NSHTTPURLResponse> challengeResponse_;            // what it came with
  Ref<NSCachedURLResponse> cachedResponse_;             // an earlier answer, if the server says that it still holds
  bool isFromCache_ = false;                            // what arrives is one
  CacheRecording recording_;

  mutable std::mutex lock_;
  bool cancelled_ = false;
  Transfer transfer_;  // none before the start and after the end
  std::optional<PendingCalls::CallId> timeoutCheck_;
};
