// Sends a request and passes the response to a delegate. Follows redirects by itself.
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

// The connection calls these functions in this order, on its run loop. Unless it is cancelled, one of the last two ends
// it.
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
  // Doesn't start the connection. When its last owner releases it, it is cancelled without calling the delegate.
  void init(const Ref<NSURLRequest>& request, const Ref<NSURLConnectionDelegate>& delegate);
  void dealloc() override { cancel(); }

  // By default, the delegate is called on the thread that calls `start`, in the default mode.
  void scheduleInRunLoopForMode(const Ref<NSRunLoop>& loop, Key mode);
  void start();
  void cancel();                                     // the delegate isn't called any more; callable from any thread
  bool isFromCache() const { return isFromCache_; }  // whether the response comes from the cache

  void useCredentialForAuthenticationChallenge(const Ref<NSURLCredential>& credential,
                                               const Ref<NSURLAuthenticationChallenge>& challenge) override;
  void continueWithoutCredentialForAuthenticationChallenge(const Ref<NSURLAuthenticationChallenge>& challenge) override;
  void cancelAuthenticationChallenge(const Ref<NSURLAuthenticationChallenge>& challenge) override;

 private:
  using Transfer = std::shared_ptr<WebTransfer>;

  void sendRequest(const Ref<NSURLCredential>& credential = nullptr);
  void deliverCachedResponse(const Ref<NSCachedURLResponse>& cached);
  std::function<void(const Transfer&)> arrivalCallback();
  void endTransfer();
  Transfer currentTransfer() const;
  bool isCurrentTransfer(const Transfer& transfer) const { return transfer && transfer == currentTransfer(); }
  void failWithError(const Ref<NSError>& error);

  void processReceivedData(const Transfer& transfer);
  bool processHead(const Transfer& transfer);
  void processBody(const Transfer& transfer);
  bool followRedirect(const Ref<NSHTTPURLResponse>& response);
  bool requestCredentialsFromDelegate(const Ref<NSHTTPURLResponse>& response);
  void answerChallenge(const Ref<NSURLAuthenticationChallenge>& challenge,
                       std::function<void(const Transfer&)> respond);

  void scheduleTimeoutCheck(const Transfer& transfer, int64_t lastActivity);
  void checkTimeout(const Transfer& transfer);

  Ref<NSURLRequest> request_;
  std::shared_ptr<void> cookies_;  // used for redirects, too, even if the cookies have been deleted meanwhile
  Weak<NSURLConnectionDelegate> delegate_;
  Ref<NSRunLoop> loop_;
  Array modes_;
  int redirectCount_ = 0, challengeCount_ = 0;
  Ref<NSURLAuthenticationChallenge> pendingChallenge_;  // null once it has been answered
  Ref<NSHTTPURLResponse> challengeResponse_;            // the response that contained the challenge
  Ref<NSCachedURLResponse> cachedResponse_;             // used if the server answers that this response is still valid
  bool isFromCache_ = false;                            // whether the current response comes from the cache
  CacheRecording recording_;

  mutable std::mutex lock_;
  bool cancelled_ = false;
  Transfer transfer_;  // null before the start and after the end
  std::optional<PendingCalls::CallId> timeoutCheck_;
};
