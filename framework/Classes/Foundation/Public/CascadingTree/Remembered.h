// Caches what was computed for a string. Files repeat their keys and values, and their readers create only one object
// for equal strings, so the cache is searched by address.
#pragma once
#include <vector>

#include "platform/Runtime/Values/NSString.h"

template <class Answer>
class StringCache {
 public:
  // `work` must always return the same result for the same text while this cache exists.
  template <class Work>
  Answer& getOrCompute(const Object& text, Work work) {
    auto& known = entries_[reinterpret_cast<uint64_t>(text.root()) * 0x9E3779B97F4A7C15 >> 54];
    if (known.text != text) {
      known.answer = work(text);
      known.text = text;
    }
    return known.answer;
  }

 private:
  struct Known {
    Object text;  // retained, so that no other string can get the same address
    Answer answer;
  };
  std::vector<Known> entries_ = std::vector<Known>(1024);
};
