// The speed of something that moves, from where it was lately.
#pragma once
#include <deque>

#include "platform/Graphics/CGGeometry.h"

class Motion {
 public:
  void addPosition(CGPoint place, double time);
  void clear() { samples_.clear(); }
  CGPoint velocityAt(double time) const;  // in units a second; none after a rest

 private:
  struct Sample {
    CGPoint at;
    double time;
  };
  std::deque<Sample> samples_;
};
