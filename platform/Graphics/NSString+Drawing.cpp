#include <QCache>

#include "platform/Graphics/ContextState.h"
#include "platform/Graphics/NSString+Drawing.h"
#include "platform/Graphics/UIGraphics.h"

namespace {
struct Asked {
  std::string text;
  Ref<UIFont> font;
  NSLineBreakMode mode;
  NSTextAlignment alignment;
  uint64_t lines;
  CGSize limit;
  bool operator==(const Asked&) const = default;
  friend size_t qHash(const Asked& a, size_t seed) {
    return qHashMulti(seed, std::hash<std::string>()(a.text), a.font.root(), a.limit.width, a.limit.height);
  }
};
}  // namespace

// What was set lately: a text is measured first and drawn then, and drawn again with each frame. No more than a screen
// has: lists measure thousands, and lines that the processor's cache doesn't hold cost as much as the letters.
static TextLayout layout(const String& text, const TextStyle& style, CGSize limit) {
  static thread_local QCache<Asked, TextLayout> lately(100);
  Asked asked{text->utf8(), style.font, style.lineBreakMode, style.alignment, style.numberOfLines, limit};
  if (auto known = lately.object(asked)) return *known;
  TextLayout made(text, style, limit);
  lately.insert(asked, new TextLayout(made));
  return made;
}

CGSize sizeWithFont(const String& text, const Ref<UIFont>& font) {
  if (!text || !font) return {};
  return layout(text, {.font = font, .numberOfLines = 1}, {1e6, 1e6}).size();
}
CGSize sizeWithFontConstrainedToSizeLineBreakMode(const String& text, const Ref<UIFont>& font, CGSize size,
                                                  NSLineBreakMode mode) {
  if (!text || !font) return {};
  return layout(text, {font, mode}, size).size();
}
CGSize drawInRectWithFontLineBreakModeAlignment(const String& text, CGRect rect, const Ref<UIFont>& font,
                                                NSLineBreakMode mode, NSTextAlignment alignment) {
  if (!text || !font) return {};
  auto lines = layout(text, {font, mode, alignment}, rect.size);
  auto context = UIGraphicsGetCurrentContext();
  lines.draw(context, rect.origin, canvasOf(context).state().fill.source);
  return lines.size();
}

static TextLayout layout(const NSAttributedString& text, const TextStyle& style, CGSize limit) {
  auto& parts = text.parts();
  if (parts.size() == 1 && parts[0].attributes->count() == 1)
    if (auto font = as<UIFont>(parts[0].attributes[NSFontAttributeName])) {
      auto plain = style;
      plain.font = font;
      return layout(text.string(), plain, limit);
    }
  return TextLayout(Ref<NSAttributedString>(const_cast<NSAttributedString*>(&text)), style, limit);
}
CGRect boundingRectWithSizeOptionsContext(const Ref<NSAttributedString>& text, CGSize size, int64_t options,
                                          std::nullptr_t) {
  if (!text) return {};
  TextStyle style;
  if (options & NSStringDrawingTruncatesLastVisibleLine) style.lineBreakMode = NSLineBreakByTruncatingTail;
  if (!(options & NSStringDrawingUsesLineFragmentOrigin)) {
    style.numberOfLines = 1;
    size.width = 1e6;
  }
  return {{}, layout(*text, style, size).size()};
}
void drawInRect(const Ref<NSAttributedString>& text, CGRect rect) {
  if (text)
    layout(*text, {}, rect.size).draw(UIGraphicsGetCurrentContext(), rect.origin, UIColor::blackColor()->CGColor());
}
