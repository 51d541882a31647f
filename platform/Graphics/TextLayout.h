// A text set in lines. The same lines are measured, drawn and searched for places; drawing them again costs little.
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

// The attributes that texts are drawn with.
inline constexpr char NSFontAttributeName[] = "NSFont";
inline constexpr char NSForegroundColorAttributeName[] = "NSColor";

struct TextStyle {
  Ref<UIFont> font;  // where the text names none; without one, that of the system
  NSLineBreakMode lineBreakMode = NSLineBreakByWordWrapping;
  NSTextAlignment alignment = NSTextAlignmentLeft;
  uint64_t numberOfLines = 0;  // at most; 0 for any
};

class TextLayout {
 public:
  // Lines that don't fit into the height are left out, but never the first. The last one shown is shortened as the mode
  // says.
  TextLayout(const String& text, const TextStyle& style, CGSize limit);
  TextLayout(const Ref<NSAttributedString>& text, const TextStyle& style, CGSize limit);
  // Breaks the same text anew. That costs less than to start from the text, unless a copy needs the former lines.
  void setLimit(CGSize limit);

  // What the lines take: in that limit the text is set the same way again. Nothing for an empty text.
  CGSize size() const;
  size_t numberOfLines() const;
  bool isShortened() const;
  CGFloat baselineOfLine(size_t line) const;

  // In the limit's width, from its top left corner. The colour is for parts that name none.
  void draw(const CGContextRef& context, CGPoint origin, const CGColorRef& color) const;

  // Places are counted in characters of the text.
  CGRect caretRectAtIndex(uint64_t index) const;  // without width
  uint64_t indexAtPoint(CGPoint point) const;     // the nearest place for a caret
  std::vector<CGRect> rectsForRange(NSRange range) const;

 private:
  struct Lines;
  std::shared_ptr<Lines> lines_;
};
