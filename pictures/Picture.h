// The pictures in the application's resources, drawn from shapes. ./draw writes them into resources/.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "platform/Graphics/CGContext.h"

struct Picture {
  std::string name;  // the file's name, without extension
  CGSize size;
  std::function<void(const CGContextRef&)> draw;
  const char* folder = "pictures";
};

std::vector<Picture> icons();     // in a single colour, which bars and tabs replace with their own
std::vector<Picture> controls();  // parts of keypads, sliders and rows
std::vector<Picture> artwork();   // the application's icon, backgrounds, and the makers' signature

// The same colours as in QVDStyles.style.
constexpr unsigned background = 0x101116, raised = 0x1B1D24, gold = 0xFFCC66, text = 0xE9E7E2;
Ref<UIColor> color(unsigned redGreenBlue, CGFloat alpha = 1);

constexpr CGFloat lineWidth = 1.5;  // as in the system's own icons
