// How long to wait before something that has failed is tried again: first briefly, then longer and longer.
#pragma once
#include <algorithm>
#include <utility>

class GrowingPause {
 public:
  double nextDelay() { return std::exchange(seconds_, std::min(2 * seconds_, longest)); }
  void reset() { seconds_ = first; }  // something has come

 private:
  static constexpr double first = 5, longest = 80;
  double seconds_ = first;
};
