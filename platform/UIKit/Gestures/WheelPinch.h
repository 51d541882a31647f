// Two fingers for whoever has a mouse or a touchpad: while a wheel turns, or fingers pinch beside the screen, they
// spread or close around the pointer, and leave once all rests.
#pragma once
#include "platform/Foundation/RunLoops/NSTimer.h"
#include "platform/UIKit/Device/DesktopInput.h"

class WheelPinch : public NSObject {
  OBJECT(WheelPinch, NSObject)
  static WheelPinch& shared();
  void pinchByWheel(const WheelInput& input);
  // Or closes them, for less than 1. They stay for so many seconds, unless somebody says before that they have left.
  void pinchBy(CGPoint place, double times, double rest = 5);
  void end();
  OPERATION("end", end)

 private:
  void startPinch(CGPoint place, bool spreads);
  void sendFingers(PointerInput::Phase phase, double time) const;
  CGPoint middle_;
  CGFloat fingerDistance_ = 0;
  Ref<NSTimer> endTimer_;
};
