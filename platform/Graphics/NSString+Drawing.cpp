#include <QCache>

#include "platform/Graphics/ContextState.h"
#include "platform/Graphics/NSString+Drawing.h"
#include "platform/Graphics/UIGraphics.h"

namespace {
struct LayoutKey {
  std::string text;
  Ref<UIFont> font;
  NSLineBreakMode mode;
  NSTextAlignment alignment;
  uint64_t lines;
  CGSize limit;
  bool operator==(const LayoutKey&) const = default;
  friend size_t qHash(const LayoutKey& key, size_t seed) {
    return qHashMulti(seed, std::hash<std::string>()(key.text), key.font.root(), key.limit.width, key.limit.height);
  }
};
}  // namespace

// Returns a recently used layout from the cache, or a new one. Texts are measured first, then drawn, and drawn again
// for each frame. The cache is only as large as the number of texts on a screen: lists measure thousands of texts, and
// layouts that don't fit into the processor's cache are as slow as measuring the letters again.
static TextLayout layout(const String& text, const TextStyle& style, CGSize limit) {
  static thread_local QCache<LayoutKey, TextLayout> recent(100);
  LayoutKey key{text->utf8(), style.font, style.lineBreakMode, style.alignment, style.numberOfLines, limit};
  if (auto cached = recent.object(key)) return *cached;
  TextLayout created(text, style, limit);
  recent.insert(key, new TextLayout(created));
  return created;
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
      auto fontStyle = style;
      fontStyle.font = font;
      return layout(text.string(), fontStyle, limit);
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
