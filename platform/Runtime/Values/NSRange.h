// A range of positions in a list or a string.
#pragma once
#include <cstdint>

#include "platform/Runtime/Boxing.h"

inline constexpr uint64_t NSNotFound = INT64_MAX;

struct NSRange {
  uint64_t location = 0, length = 0;

  uint64_t end() const { return location + length; }
  bool contains(uint64_t index) const { return index >= location && index - location < length; }
  friend bool operator==(const NSRange&, const NSRange&) = default;
};
inline NSRange NSMakeRange(uint64_t location, uint64_t length) { return {location, length}; }

STRUCTURE(NSRange, "{_NSRange=QQ}")
