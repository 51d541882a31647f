// What is known of a file that is fetched in several goes. Whoever continues files asks here what an answer means for
// them, so that none ever holds parts of two versions.
#pragma once
#include "platform/Foundation/Web/NSURLResponse.h"

struct ContinuedFile {
  int64_t length = 0;  // of the whole; 0 before an answer has come, NSURLResponseUnknownLength where none tells it
  String version;      // the server's mark for the state that the file is in

  // Without either, nobody can tell its rest from the rest of another version.
  bool canBeContinued() const { return length > 0 || version; }
  bool mustRestart() const { return length < 0 && !version; }  // whoever asks again
  static String rangeHeaderAfter(
      uint64_t held);  // the field "Range" that asks for the rest of a file; empty for its whole

  enum ResponseMeaning {
    Continues,   // with what the file misses
    Restarts,    // with the whole, in place of what the file holds
    IsComplete,  // nothing is missing
    IsMismatch   // it is no part of this file, which has to be asked for from its beginning
  };
  // Of a status that brings a file, or tells that there is no rest (416). The file holds so many bytes.
  ResponseMeaning meaningOf(const NSHTTPURLResponse& response, int64_t held) const;
  void update(const NSHTTPURLResponse& response);  // what the answer that is used tells
};
