// Two fingers for whoever has a mouse or a touchpad: while a wheel turns, or fingers pinch beside the screen, they
// spread or close around the pointer, and leave once all rests.
#pragma once
#include "platform/Foundation/RunLoops/NSTimer.h"
#include "platform/UIKit/Device/DesktopInput.h"

class WheelPinch : public NSObject {
  OBJECT(WheelPinch, NSObject)
  static WheelPinch& shared();
  void turn(const WheelInput& input);
  // Or closes them, for less than 1. They stay for so many seconds, unless somebody says before that they have left.
  void spread(CGPoint place, double times, double rest = 5);
  void end();
  OPERATION("end", end)

 private:
  void begin(CGPoint place, bool spreads);
  void point(PointerInput::Phase phase, double time) const;
  CGPoint middle_;
  CGFloat apart_ = 0;
  Ref<NSTimer> rest_;
};
