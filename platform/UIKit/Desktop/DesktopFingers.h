// Makes fingers on the screen of what the desktop's mouse, its wheel, a touchpad and a touch screen do in the window.
#pragma once
#include <vector>

#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/UIKit/Desktop/ScreenPlace.h"
#include "platform/UIKit/Device/DesktopInput.h"

class QEvent;
class QInputEvent;
class QMouseEvent;
class QNativeGestureEvent;
class QTouchEvent;
class QWheelEvent;

class DesktopFingers {
 public:
  explicit DesktopFingers(const ScreenPlace& place);
  bool handleEvent(QEvent& event);  // false for what isn't theirs

 private:
  double timeOfEvent(const QInputEvent& event);
  void handleMouse(const QMouseEvent& event);
  void handleTouches(const QTouchEvent& event);
  void cancelTouches();
  void deliverMoves();
  void handlePinch(const QNativeGestureEvent& event);
  void handleWheel(const QWheelEvent& event);

  const ScreenPlace& place_;
  double clockStart_ = 0;              // when the desktop's began, by ours
  std::vector<PointerInput> touches_;  // those on the touch screen, as they were last
  std::vector<PointerInput> moves_;    // of this turn of the run loop
  NSRunLoop::PassCallback passCallback_;
};
