// Passes key presses on to the application, except for the shortcuts of the window itself. Ctrl+R rotates the device,
// and F11 toggles full screen. Escape also leaves full screen, unless a text is being edited or a dialog is open.
#pragma once
#include <cstdint>
#include <optional>
#include <utility>

class QEvent;
class QKeyEvent;
class QWindow;

class DesktopKeys {
 public:
  explicit DesktopKeys(QWindow& window) : window_(window) {}
  bool handleEvent(QEvent& event);  // returns false for other events

 private:
  bool isRepeated(const QKeyEvent& event) const;
  bool isFullScreenKey(const QKeyEvent& event) const;
  void handleKeyPress(const QKeyEvent& event);

  QWindow& window_;
  std::optional<std::pair<uint32_t, uint64_t>> lastReleased_;  // scan code and timestamp of the last released key
};
