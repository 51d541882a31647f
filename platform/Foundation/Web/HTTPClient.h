// Sends requests and forms to a web service that answers in JSON. Calls `success` or `failure` on the main thread.
#pragma once
#include <functional>
#include <utility>
#include <vector>

#include "platform/Foundation/Web/NSURLRequest.h"

// The key in an error's user info for the response that caused it, an `NSHTTPURLResponse`.
inline constexpr char HTTPClientResponseKey[] = "HTTPClientResponse";

class HTTPClient : public NSObject {
  OBJECT(HTTPClient, NSObject)
  using Success = std::function<void(const Object& response)>;
  // Called if the request fails, and also for a status of 400 or more. A status of 401 gives the error code
  // `NSURLErrorUserAuthenticationRequired`.
  using Failure = std::function<void(const Ref<NSError>& error)>;

  using Headers = std::vector<std::pair<String, String>>;  // names and values; a field with a null value isn't sent

  void get(const Ref<NSURL>& url, Success success, Failure failure, const Headers& headers = {});
  void post(const Ref<NSURL>& url, const String& form, Success success, Failure failure, const Headers& headers = {});

 private:
  class Exchange;
  void sendRequest(const Ref<NSMutableURLRequest>& request, Success success, Failure failure, const Headers& headers);
  std::vector<Ref<Exchange>> exchanges_;  // requests that haven't finished yet
};
