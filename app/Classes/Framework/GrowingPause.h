// The delays between retries after failures: 5 seconds at first, then twice as long each time, up to `longest`.
#pragma once
#include <algorithm>
#include <utility>

class GrowingPause {
 public:
  static constexpr double longest = 80;
  double nextDelay() { return std::exchange(seconds_, std::min(2 * seconds_, longest)); }
  void reset() { seconds_ = first; }

 private:
  static constexpr double first = 5;
  double seconds_ = first;
};
