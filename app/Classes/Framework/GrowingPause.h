// The delays between retries after failures: 5 seconds at first, then twice as long each time, up to 80 seconds.
#pragma once
#include <algorithm>
#include <utility>

class GrowingPause {
 public:
  double nextDelay() { return std::exchange(seconds_, std::min(2 * seconds_, longest)); }
  void reset() { seconds_ = first; }

 private:
  static constexpr double first = 5, longest = 80;
  double seconds_ = first;
};
