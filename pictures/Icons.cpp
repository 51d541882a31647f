#include "pictures/Picture.h"
#include "platform/Graphics/IconPath.h"

namespace {
enum class Part {
  Body,    // an area that hides the parts below it; filled if the tab is selected
  Line,    // always a line
  Inside,  // a line on the body; if the tab is selected, it is cut out of the filled body
};
struct Icon {
  const char* name;
  std::vector<std::pair<Part, const char*>> parts;
};
}  // namespace

using enum Part;

// Icons of tabs, drawn in a square of 26 points. Each has a second version for the selected tab, "NAME-selected".
static const std::vector<Icon> tabs = {
    {"icon-featured", {{Body, "M 13 2 L 16 9 L 24 10 L 18 15 L 20 23 L 13 19 L 6 23 L 8 15 L 2 10 L 10 9 Z"}}},
    {"icon-channels",
     {{Line, "M 8 2 L 13 8 L 18 2"},
      {Body, "M 5 8 A 21 11 3 -90 0 A 21 20 3 0 90 A 5 20 3 90 180 A 5 11 3 180 270 Z"}}},
    {"icon-children",
     {{Body, "A 6 7 4 0 360 Z"},
      {Body, "A 20 7 4 0 360 Z"},
      {Body, "A 13 14 9 0 360 Z"},
      {Inside, "M 10 12 L 10 13 M 16 12 L 16 13 M 10 17 C 11 19 15 19 16 17"}}},
    {"icon-favorites",
     {{Body,
       "M 13 23 C 5 17 2 13 2 9 C 2 5 5 3 8 3 C 10 3 12 4 13 6 C 14 4 16 3 18 3 C 21 3 24 5 24 9 C 24 13 21 17 13 23 "
       "Z"}}},
    {"icon-downloaded",
     {{Body, "M 10 2 L 16 2 L 16 9 L 21 9 L 13 18 L 5 9 L 10 9 Z"}, {Line, "M 3 19 L 3 23 L 23 23 L 23 19"}}},
    {"icon-search", {{Line, "M 17 17 L 23 23"}, {Body, "A 11 11 8 0 360 Z"}, {Inside, "A 11 11 4 180 270"}}},
    {"icon-rentals",
     {{Body,
       "M 4 5 L 22 5 A 22 7 2 -90 0 L 24 10 A 24 13 3 270 90 L 24 19 A 22 19 2 0 90 L 4 21 A 4 19 2 90 180 L 2 16 "
       "A 2 13 3 90 -90 L 2 7 A 4 7 2 180 270 Z"},
      {Inside, "M 16 9 L 16 11 M 16 15 L 16 17"}}},
    {"icon-films",
     {{Body, "M 4 4 L 22 4 A 22 6 2 -90 0 L 24 20 A 22 20 2 0 90 L 4 22 A 4 20 2 90 180 L 2 6 A 4 6 2 180 270 Z"},
      {Inside,
       "M 6 8 L 6 9 M 6 13 L 6 14 M 6 18 L 6 19 M 20 8 L 20 9 M 20 13 L 20 14 M 20 18 L 20 19 M 12 10 L 16 13 L 12 16 "
       "Z M 13 12 L 14 13 L 13 14 Z"}}},
    {"icon-settings",
     {{Body,
       "M 11 2 L 15 2 L 16 5 L 18 6 L 21 5 L 23 9 L 21 11 L 21 15 L 23 17 L 21 21 L 18 20 L 16 21 L 15 24 "
       "L 11 24 L 10 21 L 8 20 L 5 21 L 3 17 L 5 15 L 5 11 L 3 9 L 5 5 L 8 6 L 10 5 Z"},
      {Inside, "A 13 13 4 0 360 Z"}}},
};

// Drawn in a square of 22 points, like the system's own icons.
static constexpr std::pair<const char*, const char*> arrows[] = {
    {"QWWebViewControllerGoBack", "M 14 3 L 6 11 L 14 19"},
    {"QWWebViewControllerGoForward", "M 8 3 L 16 11 L 8 19"},
    {"QWSlideShowViewControllerArrowLeft", "M 20 11 L 2 11 M 10 3 L 2 11 L 10 19"},
    {"QWSlideShowViewControllerArrowRight", "M 2 11 L 20 11 M 12 3 L 20 11 L 12 19"},
};

static void draw(const Icon& icon, bool isSelected, const CGContextRef& context) {
  color(0xFFFFFF)->set();
  for (auto& [part, sign] : icon.parts) {
    CGContextSetBlendMode(context, isSelected ? kCGBlendModeNormal : kCGBlendModeClear);
    if (part == Body) fillIcon(context, sign);
    CGContextSetBlendMode(context, part == Inside && isSelected ? kCGBlendModeClear : kCGBlendModeNormal);
    strokeIcon(context, sign, lineWidth);
  }
}

std::vector<Picture> icons() {
  std::vector<Picture> all;
  for (auto& icon : tabs)
    for (bool isSelected : {false, true})
      all.push_back({icon.name + std::string(isSelected ? "-selected" : ""),
                     {26, 26},
                     [&icon, isSelected](auto& context) { draw(icon, isSelected, context); }});
  for (auto& [name, sign] : arrows)
    all.push_back({name, {22, 22}, [sign](auto& context) {
                     color(0xFFFFFF)->set();
                     strokeIcon(context, sign, lineWidth);
                   }});
  return all;
}
