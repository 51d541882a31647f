// Speaks to the interface of a web service: it asks, sends forms, and reads answers in JSON. What comes back arrives on
// the main thread.
#pragma once
#include <functional>
#include <utility>
#include <vector>

#include "platform/Foundation/Web/NSURLRequest.h"

// In the user info of its errors: the answer whose status is the reason, an NSHTTPURLResponse.
inline constexpr char HTTPClientResponseKey[] = "HTTPClientResponse";

class HTTPClient : public NSObject {
  OBJECT(HTTPClient, NSObject)
  using Success = std::function<void(const Object& answer)>;
  // Also for answers with a status of 400 or more. One of 401 is NSURLErrorUserAuthenticationRequired.
  using Failure = std::function<void(const Ref<NSError>& error)>;

  using Headers = std::vector<std::pair<String, String>>;  // names and values; a field without a value isn't sent

  void get(const Ref<NSURL>& url, Success success, Failure failure, const Headers& headers = {});
  void post(const Ref<NSURL>& url, const String& form, Success success, Failure failure, const Headers& headers = {});

 private:
  class Exchange;
  void sendRequest(const Ref<NSMutableURLRequest>& request, Success success, Failure failure, const Headers& headers);
  std::vector<Ref<Exchange>> exchanges_;  // under way
};
