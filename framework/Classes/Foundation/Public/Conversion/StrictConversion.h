// A text that says nothing to its converter counts as 0, or as a clear colour. Whoever would rather do without the
// value holds one of these: on its thread, such a text is an exception.
//
//   StrictConversion strict;
//   auto size = convertFloatFromObject("big");  // throws
#pragma once
#include "platform/Runtime/NSException.h"
#include "platform/Runtime/UnderWay.h"

struct UnreadableText : NSException {
  explicit UnreadableText(const std::string& problem) : NSException(NSInvalidArgumentException, problem) {}
};

class StrictConversion {
 public:
  explicit StrictConversion(bool isStrict = true) : now_({isStrict}) {}
  static bool isUnderWay() {
    auto innermost = UnderWay<Strictness>::find([](auto&) { return true; });
    return innermost && innermost->isStrict;
  }
  // For converters, before they answer the default: "'big' is no number".
  static void throwIfStrict(std::string_view text, const std::string& problem) {
    if (isUnderWay()) throw UnreadableText("'" + std::string(text) + "' " + problem);
  }

 private:
  struct Strictness {
    bool isStrict;
  };
  UnderWay<Strictness> now_;
};
