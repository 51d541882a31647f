// Input events of the desktop, on their way from the window to the code that turns them into touches and text.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/Graphics/CGGeometry.h"

struct PointerInput {
  enum class Phase {
    Down,
    Move,
    Up,
    Cancel
  } phase;         // `Move` only occurs between `Down` and `Up`. A cancelled touch has no effect as a tap
  CGPoint point;   // on the device's screen, in points
  double time;     // in media time
  int finger = 0;  // 0 is the mouse
  std::optional<CGPoint> middle =
      {};  // for two fingers that only pinch: the point between them, whose view gets both touches
};
struct WheelInput {
  CGPoint point;         // on the device's screen, in points
  CGPoint distance;      // the distance that the content should move, in points
  bool pinches = false;  // true: pinches instead of scrolling. Turning the wheel up moves the fingers apart
};
struct KeyInput {
  enum class Key { Text, Return, Tab, Backspace, Delete, Left, Right, Up, Down, Home, End, PageUp, PageDown, Escape };
  Key key;
  std::string text = {};  // the text that the key produces
  bool shift = false, command = false;
  bool repeats = false;  // the key is held down
};

struct DesktopInput {
  static inline std::function<void(const std::vector<PointerInput>&)> pointers;  // what they do at one moment
  static inline std::function<void(const WheelInput&)> wheel;
  static inline std::function<void(CGPoint point, double times)> pinch;  // spreads two fingers there, or closes them
  static inline std::function<void(const KeyInput&)> key;
};
