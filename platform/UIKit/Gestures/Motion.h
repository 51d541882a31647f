// The speed of something that moves, from where it was lately.
#pragma once
#include <deque>

#include "platform/Graphics/CGGeometry.h"

class Motion {
 public:
  void add(CGPoint place, double time);
  void clear() { places_.clear(); }
  CGPoint velocityAt(double time) const;  // in units a second; none after a rest

 private:
  struct Place {
    CGPoint at;
    double time;
  };
  std::deque<Place> places_;
};
