// What was worked out for a text, kept for the next time. Files repeat their keys and values, and readers make one
// object of those that are the same: hardly any text has to be looked at twice.
#pragma once
#include <vector>

#include "platform/Runtime/Values/NSString.h"

template <class Answer>
class Remembered {
 public:
  // The work must give the same for a text as long as this lasts.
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
    Object text;  // kept, so that no other text can come to lie in the same place
    Answer answer;
  };
  std::vector<Known> entries_ = std::vector<Known>(1024);
};
