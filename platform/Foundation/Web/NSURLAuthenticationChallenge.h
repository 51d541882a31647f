// A server's request to log in. The delegate that receives it answers by calling one of the methods of `sender`, at
// once or later.
#pragma once
#include "platform/Foundation/Web/NSURLCredential.h"

class NSURLAuthenticationChallenge;

class NSURLAuthenticationChallengeSender {
 public:
  virtual void useCredentialForAuthenticationChallenge(const Ref<NSURLCredential>& credential,
                                                       const Ref<NSURLAuthenticationChallenge>& challenge) = 0;
  // Makes the connection deliver the server's response as it is, which is usually an error page.
  virtual void continueWithoutCredentialForAuthenticationChallenge(
      const Ref<NSURLAuthenticationChallenge>& challenge) = 0;
  virtual void cancelAuthenticationChallenge(const Ref<NSURLAuthenticationChallenge>& challenge) = 0;

 protected:
  ~NSURLAuthenticationChallengeSender() = default;
};

class NSURLAuthenticationChallenge : public NSObject {
  OBJECT(NSURLAuthenticationChallenge, NSObject)
  void init(const Ref<NSURLProtectionSpace>& space, int64_t previousFailureCount,
            const Ref<NSURLAuthenticationChallengeSender>& sender) {
    protectionSpace_ = space;
    previousFailureCount_ = previousFailureCount;
    sender_ = sender;
  }

  const Ref<NSURLProtectionSpace>& protectionSpace() const { return protectionSpace_; }
  int64_t previousFailureCount() const { return previousFailureCount_; }
  Ref<NSURLAuthenticationChallengeSender> sender() const { return sender_; }

 private:
  Ref<NSURLProtectionSpace> protectionSpace_;
  int64_t previousFailureCount_ = 0;
  Weak<NSURLAuthenticationChallengeSender> sender_;
};
