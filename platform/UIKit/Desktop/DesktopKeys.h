// Hands on what is pressed on the desktop's keyboard, but for the keys that are the window's own: Ctrl+R turns the
// device, and F11 gives it the whole desktop, until F11 or, where nobody types and no dialog is open, Escape takes it
// back.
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
  bool handleEvent(QEvent& event);  // false for what isn't theirs

 private:
  bool isRepeated(const QKeyEvent& event) const;
  bool togglesFullScreen(const QKeyEvent& event) const;
  void handleKeyPress(const QKeyEvent& event);

  QWindow& window_;
  std::optional<std::pair<uint32_t, uint64_t>> released_;  // the latest key, and when
};
