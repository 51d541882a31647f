// Turns events of the desktop's mouse, wheel, touchpad and touch screen into touches, scrolling and pinches.
#pragma once
#include <vector>

#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/UIKit/Desktop/ScreenPlacement.h"
#include "platform/UIKit/Device/DesktopInput.h"

class QEvent;
class QInputEvent;
class QMouseEvent;
class QNativeGestureEvent;
class QTouchEvent;
class QWheelEvent;

class DesktopFingers {
 public:
  explicit DesktopFingers(const ScreenPlacement& placement);
  bool handleEvent(QEvent& event);  // returns false for events of other kinds

 private:
  double timeOfEvent(const QInputEvent& event);
  void handleMouse(const QMouseEvent& event);
  void handleTouches(const QTouchEvent& event);
  void cancelTouches();
  void deliverMoves();
  void handlePinch(const QNativeGestureEvent& event);
  void handleWheel(const QWheelEvent& event);

  const ScreenPlacement& placement_;
  double clockStart_ = 0;              // when the desktop's clock was at zero, on our clock
  std::vector<PointerInput> touches_;  // the last known state of each finger on the touch screen
  std::vector<PointerInput> moves_;    // moves in this pass of the run loop
  NSRunLoop::PassCallback passCallback_;
};
