// Hands on what is pressed on the desktop's keyboard, but for the keys that are the window's own: Ctrl+R turns the
// device.
#pragma once

class QEvent;
class QKeyEvent;

class DesktopKeys {
 public:
  bool take(QEvent& event);  // false for what isn't theirs

 private:
  void press(const QKeyEvent& event);
};
