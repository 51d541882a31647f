// The pictures that the application ships, drawn from shapes: ./draw writes them into resources/.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "platform/Graphics/CGContext.h"

struct Picture {
  std::string name;  // by which the application finds it
  CGSize size;
  std::function<void(const CGContextRef&)> draw;
  const char* folder = "pictures";
};

std::vector<Picture> icons();     // in one colour, which bars and tabs replace by their own
std::vector<Picture> controls();  // parts of keys, sliders and rows
std::vector<Picture> artwork();   // the application's own icon, what lies behind its screens, the makers' signature

// The colours of QVDStyles.
constexpr unsigned background = 0x101116, raised = 0x1B1D24, gold = 0xFFCC66, text = 0xE9E7E2;
Ref<UIColor> color(unsigned redGreenBlue, CGFloat alpha = 1);

constexpr CGFloat lineWidth = 1.5;  // that of the signs of the system
