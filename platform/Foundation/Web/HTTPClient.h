// Speaks to the interface of a web service: it asks, sends forms, and reads answers in JSON. What comes back arrives on
// the main thread.
#pragma once
#include <set>

#include "platform/Foundation/Web/NSURLRequest.h"

// In the user info of its errors: the answer whose status is the reason, an NSHTTPURLResponse.
inline constexpr char HTTPClientResponseKey[] = "HTTPClientResponse";

class HTTPClient : public NSObject {
  OBJECT(HTTPClient, NSObject)
  using Success = std::function<void(const Object& answer)>;
  // Also for answers with a status of 400 or more. One of 401 is NSURLErrorUserAuthenticationRequired.
  using Failure = std::function<void(const Ref<NSError>& error)>;

  PROPERTY(Dictionary, headers, setHeaders, Copy)                             // of every request from now on
  void setValueForHTTPHeaderField(const String& value, const String& field);  // nothing removes it

  void get(const Ref<NSURL>& url, Success success, Failure failure);
  void post(const Ref<NSURL>& url, const String& form, Success success, Failure failure);

 private:
  class Exchange;
  void perform(const Ref<NSMutableURLRequest>& request, Success success, Failure failure);
  std::vector<Ref<Exchange>> exchanges_;  // under way
};
