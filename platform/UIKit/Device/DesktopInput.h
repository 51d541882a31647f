// What the desktop's mouse, touch screen and keyboard do, on its way to whoever makes touches and texts of it.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/Graphics/CGGeometry.h"

struct PointerInput {
  enum class Phase { Down, Move, Up, Cancel } phase;  // moves come while it is down. What is cancelled taps nothing
  CGPoint point;                                      // on the screen, in points
  double time;                                        // in media time
  int finger = 0;                                     // the mouse is the first
  std::optional<CGPoint> middle = {};                 // of two that only pinch: they touch what lies there
};
struct WheelInput {
  CGPoint point;         // on the screen, in points
  CGPoint distance;      // that the content is to move, in points
  bool pinches = false;  // in place of that, as two fingers would: up spreads them
};
struct KeyInput {
  enum class Key { Text, Return, Tab, Backspace, Delete, Left, Right, Up, Down, Home, End, PageUp, PageDown, Escape };
  Key key;
  std::string text = {};  // what the key types
  bool shift = false, command = false;
  bool repeats = false;  // it is held down
};

struct DesktopInput {
  static inline std::function<void(const std::vector<PointerInput>&)> pointers;  // what they do at one moment
  static inline std::function<void(const WheelInput&)> wheel;
  static inline std::function<void(CGPoint point, double times)> pinch;  // spreads two fingers there, or closes them
  static inline std::function<void(const KeyInput&)> key;
};
