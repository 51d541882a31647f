// Calculates the speed of a moving object from its latest positions.
#pragma once
#include <deque>

#include "platform/Graphics/CGGeometry.h"

class Motion {
 public:
  void addPosition(CGPoint position, double time);
  void clear() { samples_.clear(); }
  CGPoint velocityAt(double time) const;  // in units per second; 0 after a short rest

 private:
  struct Sample {
    CGPoint position;
    double time;
  };
  std::deque<Sample> samples_;
};
