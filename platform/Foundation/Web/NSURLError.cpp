#include "platform/Foundation/Web/NSURLError.h"

#include <algorithm>

Ref<NSError> urlError(NSURLErrorCode code, const String& description) {
  static constexpr std::pair<NSURLErrorCode, const char*> descriptions[] = {
      {NSURLErrorBadURL, "This is no address."},
      {NSURLErrorTimedOut, "The request timed out."},
      {NSURLErrorUnsupportedURL, "Addresses of this kind aren't supported."},
      {NSURLErrorCannotFindHost, "A server with this name could not be found."},
      {NSURLErrorCannotConnectToHost, "Could not connect to the server."},
      {NSURLErrorNetworkConnectionLost, "The network connection was lost."},
      {NSURLErrorHTTPTooManyRedirects, "The server redirects without end."},
      {NSURLErrorNotConnectedToInternet, "The Internet connection appears to be offline."},
      {NSURLErrorRedirectToNonExistentLocation, "The server redirects to where this request can't go."},
      {NSURLErrorBadServerResponse, "The server's answer makes no sense."},
      {NSURLErrorUserCancelledAuthentication, "The server asked for a log-in, which was cancelled."},
      {NSURLErrorUserAuthenticationRequired, "The server wants to know who asks."},
      {NSURLErrorCannotDecodeContentData, "The server's answer can't be unpacked."},
      {NSURLErrorFileDoesNotExist, "The file does not exist."},
      {NSURLErrorDataLengthExceedsMaximum, "The server's answer is too long."},
      {NSURLErrorSecureConnectionFailed, "A secure connection to the server could not be made."},
      {NSURLErrorServerCertificateUntrusted, "The server's certificate can't be trusted."}};
  auto found = std::find_if(std::begin(descriptions), std::end(descriptions), [&](auto& d) { return d.first == code; });
  Ref<NSError> error;
  String standardDescription = found == std::end(descriptions) ? "Unknown error." : found->second;
  NSError::report(&error, NSURLErrorDomain, code, description ? description : standardDescription);
  return error;
}
