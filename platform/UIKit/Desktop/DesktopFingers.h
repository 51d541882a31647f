// Makes fingers on the screen of what the desktop's mouse and its wheel do in the window.
#pragma once
#include "platform/UIKit/Desktop/ScreenPlace.h"

class QEvent;
class QMouseEvent;
class QWheelEvent;

class DesktopFingers {
 public:
  explicit DesktopFingers(const ScreenPlace& place) : place_(place) {}
  bool take(QEvent& event);  // false for what isn't theirs

 private:
  void point(const QMouseEvent& event);
  void turnWheel(const QWheelEvent& event);

  const ScreenPlace& place_;
};
