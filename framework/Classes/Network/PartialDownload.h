// Describes a file that is downloaded in several parts. Before a download continues, `classifyResponse` compares the
// response with this description, to avoid mixing parts of two versions.
#pragma once
#include "platform/Foundation/Web/NSURLResponse.h"

struct PartialDownload {
  // The length of the complete file. It is 0 before the first response, and NSURLResponseUnknownLength if the server
  // doesn't send it.
  int64_t length = 0;
  String version;  // the ETag or date with which the server identifies this version of the file

  // Without a length or a version, the rest of this file can't be distinguished from the rest of another version.
  bool canBeContinued() const { return length > 0 || version; }
  bool mustRestart() const { return length < 0 && !version; }  // the next request must fetch the complete file
  // Returns the header field "Range" for the rest of a file, or null if the file is still empty.
  static String rangeHeaderAfter(uint64_t existingLength);

  enum ResponseKind {
    Continues,   // the response contains the missing rest
    Restarts,    // the response contains the complete file, which replaces the existing part
    IsComplete,  // the existing file is already complete
    IsMismatch   // the response doesn't match the existing part, so the file must be requested from the start
  };
  // Classifies a successful response or the status 416, which means that there is nothing more to send.
  // `existingLength` is the size of the existing part.
  ResponseKind classifyResponse(const NSHTTPURLResponse& response, int64_t existingLength) const;
  void update(const NSHTTPURLResponse& response);  // stores the length and the version from a response that is used
};
