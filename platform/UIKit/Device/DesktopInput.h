// Input events of the desktop. The window creates them, and other code turns them into touches and text.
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
  } phase;         // `Move` only occurs between `Down` and `Up`. `Cancel` ends a touch that must not count as a tap
  CGPoint point;   // on the device's screen, in points
  double time;     // in media time
  int finger = 0;  // 0 is the mouse
  // Only set for two fingers that simulate a pinch: the point between them. The view at this point gets both touches.
  std::optional<CGPoint> middle = {};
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
  bool repeats = false;  // repeated because the key is held down
};

struct DesktopInput {
  static inline std::function<void(const std::vector<PointerInput>&)> pointers;  // all changes of one moment
  static inline std::function<void(const WheelInput&)> wheel;
  // Multiplies the distance of two fingers around `point` by `scale`. A scale of 0 lifts the fingers.
  static inline std::function<void(CGPoint point, double scale)> pinch;
  static inline std::function<void(const KeyInput&)> key;
};
