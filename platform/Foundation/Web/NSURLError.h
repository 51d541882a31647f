// Errors of network requests.
#pragma once
#include "platform/Foundation/NSError.h"

inline constexpr char NSURLErrorDomain[] = "NSURLErrorDomain";

enum NSURLErrorCode {
  NSURLErrorBadURL = -1000,
  NSURLErrorTimedOut = -1001,
  NSURLErrorUnsupportedURL = -1002,
  NSURLErrorCannotFindHost = -1003,
  NSURLErrorCannotConnectToHost = -1004,
  NSURLErrorNetworkConnectionLost = -1005,
  NSURLErrorHTTPTooManyRedirects = -1007,
  NSURLErrorResourceUnavailable = -1008,
  NSURLErrorNotConnectedToInternet = -1009,
  NSURLErrorRedirectToNonExistentLocation = -1010,
  NSURLErrorBadServerResponse = -1011,
  NSURLErrorUserCancelledAuthentication = -1012,
  NSURLErrorUserAuthenticationRequired = -1013,
  NSURLErrorCannotDecodeContentData = -1016,
  NSURLErrorFileDoesNotExist = -1100,
  NSURLErrorDataLengthExceedsMaximum = -1103,
  NSURLErrorSecureConnectionFailed = -1200,
  NSURLErrorServerCertificateUntrusted = -1202,
  NSURLErrorUnknown = -1
};

// Creates an error. Without a description, it gets the standard one for the code.
Ref<NSError> urlError(NSURLErrorCode code, const String& description = nullptr);
