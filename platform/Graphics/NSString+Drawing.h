// Functions that measure and draw strings directly. If the string or the font is null, nothing is drawn and the size is
// 0.
#pragma once
#include "platform/Graphics/TextLayout.h"

enum NSStringDrawingOptions : int64_t {
  // Allows several lines. Without this option, the text is a single line.
  NSStringDrawingUsesLineFragmentOrigin = 1,
  NSStringDrawingTruncatesLastVisibleLine = 32
};

CGSize sizeWithFont(const String& text, const Ref<UIFont>& font);
CGSize sizeWithFontConstrainedToSizeLineBreakMode(const String& text, const Ref<UIFont>& font, CGSize size,
                                                  NSLineBreakMode mode);
// Draws into the current context with its fill colour, and returns the size of the text.
CGSize drawInRectWithFontLineBreakModeAlignment(const String& text, CGRect rect, const Ref<UIFont>& font,
                                                NSLineBreakMode mode, NSTextAlignment alignment);

CGRect boundingRectWithSizeOptionsContext(const Ref<NSAttributedString>& text, CGSize size, int64_t options,
                                          std::nullptr_t context);
void drawInRect(const Ref<NSAttributedString>& text, CGRect rect);
