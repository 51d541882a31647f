// Caches a value for each string, such as the parsed form of a key. Style sheets and other tree files repeat their keys
// and values, and their reader creates only one object for equal keys and short strings. The cache is therefore
// searched by the string's address. An entry may be replaced by that of another string.
#pragma once
#include <vector>

#include "platform/Runtime/Values/NSString.h"

template <class Value>
class StringCache {
 public:
  // `compute` must always return the same result for the same string.
  template <class Compute>
  Value& getOrCompute(const Object& text, Compute compute) {
    auto& entry = entries_[reinterpret_cast<uint64_t>(text.root()) * 0x9E3779B97F4A7C15 >> 54];
    if (entry.text != text) {
      entry.value = compute(text);
      entry.text = text;
    }
    return entry.value;
  }

 private:
  struct Entry {
    Object text;  // retained, so that no other string can get the same address
    Value value;
  };
  std::vector<Entry> entries_ = std::vector<Entry>(1024);
};
