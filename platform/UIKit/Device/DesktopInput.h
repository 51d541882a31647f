// What the mouse and the keyboard of the desktop do, on its way to whoever makes touches and texts of it.
#pragma once
#include <functional>
#include <string>

#include "platform/Graphics/CGGeometry.h"

struct PointerInput {
  enum class Phase { Down, Move, Up } phase;  // moves come while the button is held
  CGPoint point;                              // on the screen, in points
  double time;                                // in media time
  int finger = 0;                             // the mouse is the first
};
struct WheelInput {
  CGPoint point;         // on the screen, in points
  CGPoint way;           // that the content is to move, in points
  bool pinches = false;  // in place of that, as two fingers would: up spreads them
};
struct KeyInput {
  enum class Key { Text, Return, Tab, Backspace, Delete, Left, Right, Up, Down, Home, End, Escape } key;
  std::string text = {};  // what the key types
  bool shift = false, command = false;
  bool repeats = false;  // it is held down
};

struct DesktopInput {
  static inline std::function<void(const PointerInput&)> pointer;
  static inline std::function<void(const WheelInput&)> wheel;
  static inline std::function<void(const KeyInput&)> key;
};
