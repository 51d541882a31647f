// Two fingers for whoever has a mouse: while a wheel turns they spread or close around the pointer, and leave once it
// rests.
#pragma once
#include "platform/Foundation/RunLoops/NSTimer.h"
#include "platform/UIKit/Device/DesktopInput.h"

class WheelPinch : public NSObject {
  OBJECT(WheelPinch, NSObject)
  static WheelPinch& shared();
  void turn(const WheelInput& input);
  void end();
  OPERATION("end", end)

 private:
  void begin(CGPoint place, bool spreads);
  CGPoint middle_;
  CGFloat apart_ = 0;
  Ref<NSTimer> rest_;
};
