// Hands on what is pressed on the desktop's keyboard, but for the keys that are the window's own: Ctrl+R turns the
// device.
#pragma once
#include <cstdint>
#include <optional>
#include <utility>

class QEvent;
class QKeyEvent;

class DesktopKeys {
 public:
  bool take(QEvent& event);  // false for what isn't theirs

 private:
  void press(const QKeyEvent& event);

  std::optional<std::pair<uint32_t, uint64_t>> released_;  // the latest key, and when
};
