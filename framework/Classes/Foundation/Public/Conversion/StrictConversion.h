// A string that can't be converted normally counts as 0, or as a transparent color. While an instance of this class
// exists, such a string causes an exception on its thread.
//
//   StrictConversion strict;
//   auto size = convertFloatFromObject("big");  // throws
#pragma once
#include "platform/Runtime/NSException.h"
#include "platform/Runtime/WorkInProgress.h"

struct UnreadableText : NSException {
  explicit UnreadableText(const std::string& problem) : NSException(NSInvalidArgumentException, problem) {}
};

class StrictConversion {
 public:
  explicit StrictConversion(bool isStrict = true) : now_({isStrict}) {}
  static bool isActive() {
    auto innermost = WorkInProgress<Strictness>::find([](auto&) { return true; });
    return innermost && innermost->isStrict;
  }
  // Throws if conversions are strict: "'big' isn't a number". Converters call this before they return a default.
  static void throwIfStrict(std::string_view text, const std::string& problem) {
    if (isActive()) throw UnreadableText("'" + std::string(text) + "' " + problem);
  }

 private:
  struct Strictness {
    bool isStrict;
  };
  WorkInProgress<Strictness> now_;
};
