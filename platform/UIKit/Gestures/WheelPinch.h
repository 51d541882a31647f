// Simulates two fingers, so that a mouse wheel or a touchpad can pinch. The fingers move apart or together around the
// pointer, and are lifted when the wheel or the touchpad rests.
#pragma once
#include "platform/Foundation/RunLoops/NSTimer.h"
#include "platform/UIKit/Device/DesktopInput.h"

class WheelPinch : public NSObject {
  OBJECT(WheelPinch, NSObject)
  static WheelPinch& shared();
  void pinchByWheel(const WheelInput& input);
  // Multiplies the distance of the fingers by `scale`. The fingers are lifted after `endDelay` seconds without a
  // further call, or by `end`.
  void pinchBy(CGPoint center, double scale, double endDelay = 5);
  void end();
  OPERATION("end", end)

 private:
  void startPinch(CGPoint center, bool isSpreading);
  void sendFingerEvents(PointerInput::Phase phase, double time) const;
  CGPoint center_;
  CGFloat fingerDistance_ = 0;
  Ref<NSTimer> endTimer_;
};
