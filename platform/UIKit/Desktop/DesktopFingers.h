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
  bool take(QEvent& event);  // false for what isn't theirs

 private:
  double timeOf(const QInputEvent& event);
  void point(const QMouseEvent& event);
  void touch(const QTouchEvent& event);
  void cancelTouches();
  void handOverMoves();
  void pinch(const QNativeGestureEvent& event);
  void turnWheel(const QWheelEvent& event);

  const ScreenPlace& place_;
  double clock_ = 0;                   // when the desktop's began, by ours
  std::vector<PointerInput> touches_;  // those on the touch screen, as they were last
  std::vector<PointerInput> moves_;    // of this turn of the run loop
  NSRunLoop::PassCallback turnEnd_;
};
