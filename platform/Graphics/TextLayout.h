// A text that is laid out in lines. Measuring, drawing and finding characters all use the same lines, so drawing a text
// repeatedly is cheap.
#pragma once
#include "platform/Foundation/Text/NSAttributedString.h"
#include "platform/Graphics/CGContext.h"
#include "platform/Graphics/UIFont.h"

enum NSTextAlignment : int64_t {
  NSTextAlignmentLeft,
  NSTextAlignmentCenter,
  NSTextAlignmentRight,
  NSTextAlignmentJustified,
  NSTextAlignmentNatural
};
enum NSLineBreakMode : int64_t {
  NSLineBreakByWordWrapping,
  NSLineBreakByCharWrapping,
  NSLineBreakByClipping,
  NSLineBreakByTruncatingHead,
  NSLineBreakByTruncatingTail,
  NSLineBreakByTruncatingMiddle
};

// The text attributes that are used for drawing.
inline constexpr char NSFontAttributeName[] = "NSFont";
inline constexpr char NSForegroundColorAttributeName[] = "NSColor";

struct TextStyle {
  Ref<UIFont> font;  // for parts of the text without a font of their own; null means the system font
  NSLineBreakMode lineBreakMode = NSLineBreakByWordWrapping;
  NSTextAlignment alignment = NSTextAlignmentLeft;
  uint64_t numberOfLines = 0;  // the maximum; 0 means no limit
};

class TextLayout {
 public:
  // Lines that don't fit into the height of `limit` are left out, except for the first one. The last visible line is
  // then truncated according to the line break mode.
  TextLayout(const String& text, const TextStyle& style, CGSize limit);
  TextLayout(const Ref<NSAttributedString>& text, const TextStyle& style, CGSize limit);
  // Breaks the same text into lines again. This is faster than creating a new layout, unless a copy still needs the
  // previous lines.
  void setLimit(CGSize limit);

  // The size of all lines. If the text is laid out again within this size, the lines are the same. An empty text has no
  // size.
  CGSize size() const;
  size_t numberOfLines() const;
  bool isTruncated() const;
  CGFloat baselineOfLine(size_t line) const;

  // `origin` is the top left corner of the limit, within whose width the lines are aligned. `color` is for parts of the
  // text without a colour of their own.
  void draw(const CGContextRef& context, CGPoint origin, const CGColorRef& color) const;

  // An index counts UTF-16 units, like those of NSString.
  CGRect caretRectAtIndex(uint64_t index) const;  // its width is 0
  uint64_t indexAtPoint(CGPoint point) const;     // the nearest possible position of a caret
  std::vector<CGRect> rectsForRange(NSRange range) const;

 private:
  struct Lines;
  std::shared_ptr<Lines> lines_;
};
