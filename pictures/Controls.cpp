#include "pictures/Picture.h"
#include "platform/Graphics/IconPath.h"
#include "platform/Graphics/RoundRect.h"

static void fillRoundRect(const CGContextRef& context, CGRect rect, CGFloat radius, const Ref<UIColor>& fill) {
  fill->setFill();
  addRoundRect(context, rect, radius);
  CGContextFillPath(context);
}

// ---- the keypad: symbols are dark on a normal key, and white on a pressed or selected one

namespace {
struct KeyStyle {
  const char* state;
  unsigned face, sign;
};
}  // namespace
static constexpr KeyStyle keys[] = {
    {"", text, 0x555555}, {"-Highlighted", 0x4A4D59, 0xFFFFFF}, {"-Selected", 0xA36F14, 0xFFFFFF}};

static Picture key(const KeyStyle& style) {
  constexpr CGRect face{{2, 2}, {102, 56}};
  return {std::string("QWKeypadViewButtonBackground") + style.state, {106, 60}, [=](auto& context) {
            fillRoundRect(context, face, 6, color(style.face));
          }};
}
static Picture backspace(const KeyStyle& style) {
  return {std::string("QWKeypadViewBackspaceButton") + style.state, {34, 26}, [=](auto& context) {
            color(style.sign)->set();
            strokeIcon(context, "M 12 3 L 31 3 L 31 23 L 12 23 L 3 13 Z M 16 9 L 24 17 M 24 9 L 16 17", 2);
          }};
}

std::vector<Picture> controls() {
  std::vector<Picture> all;
  for (auto& style : keys) all.insert(all.end(), {key(style), backspace(style)});

  all.push_back({"no-line", {1, 1}, [](auto&) {}});  // the shadow of a bar without a line below it
  all.push_back({"scrobber-bg", {21, 4}, [](auto& context) {
                   fillRoundRect(context, {{}, {21, 4}}, 2, color(0xFFFFFF, 0.3));
                 }});
  all.push_back({"scrobber-button", {24, 24}, [](auto& context) {
                   color(gold)->setFill();
                   CGContextFillEllipseInRect(context, {{1, 1}, {22, 22}});
                 }});

  all.push_back({"film-remove", {32, 32}, [](auto& context) {
                   color(background, 0.9)->setFill();
                   CGContextFillEllipseInRect(context, {{1, 1}, {30, 30}});
                   color(text)->set();
                   strokeIcon(context, "A 16 16 14 0 360 Z M 11 11 L 21 21 M 21 11 L 11 21", 2);
                 }});

  all.push_back({"form-icon-invalid", {20, 20}, [](auto& context) {
                   color(0xE5484D)->setFill();
                   CGContextFillEllipseInRect(context, {{}, {20, 20}});
                   color(0xFFFFFF)->set();
                   strokeIcon(context, "M 10 5 L 10 11 M 10 15 L 10 15.01", 2);
                 }});
  return all;
}
