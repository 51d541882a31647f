#include "platform/Foundation/Web/NSURLError.h"

#include <algorithm>

Ref<NSError> urlError(NSURLErrorCode code, const String& description) {
  static constexpr std::pair<NSURLErrorCode, const char*> descriptions[] = {
      {NSURLErrorBadURL, "The address is invalid."},
      {NSURLErrorTimedOut, "The request timed out."},
      {NSURLErrorUnsupportedURL, "Addresses of this kind aren't supported."},
      {NSURLErrorCannotFindHost, "A server with this name could not be found."},
      {NSURLErrorCannotConnectToHost, "Could not connect to the server."},
      {NSURLErrorNetworkConnectionLost, "The network connection was lost."},
      {NSURLErrorHTTPTooManyRedirects, "The server redirects too often."},
      {NSURLErrorNotConnectedToInternet, "The Internet connection appears to be offline."},
      {NSURLErrorRedirectToNonExistentLocation, "The server redirects to an address that isn't allowed."},
      {NSURLErrorBadServerResponse, "The server's response is invalid."},
      {NSURLErrorUserCancelledAuthentication, "The server requires a login, which was cancelled."},
      {NSURLErrorUserAuthenticationRequired, "The server requires a login."},
      {NSURLErrorCannotDecodeContentData, "The server's response can't be decoded."},
      {NSURLErrorFileDoesNotExist, "The file does not exist."},
      {NSURLErrorDataLengthExceedsMaximum, "The server's response is too long."},
      {NSURLErrorSecureConnectionFailed, "A secure connection to the server could not be made."},
      {NSURLErrorServerCertificateUntrusted, "The server's certificate can't be trusted."}};
  auto found = std::find_if(std::begin(descriptions), std::end(descriptions), [&](auto& d) { return d.first == code; });
  Ref<NSError> error;
  String standardDescription = found == std::end(descriptions) ? "Unknown error." : found->second;
  NSError::report(&error, NSURLErrorDomain, code, description ? description : standardDescription);
  return error;
}
