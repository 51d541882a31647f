// Texts measured and drawn directly. No text, or no font, takes no room.
#pragma once
#include "platform/Graphics/TextLayout.h"

enum NSStringDrawingOptions : int64_t {
  NSStringDrawingUsesLineFragmentOrigin = 1,  // several lines, from the top; without it the text is one line
  NSStringDrawingTruncatesLastVisibleLine = 32
};

CGSize sizeWithFont(const String& text, const Ref<UIFont>& font);
CGSize sizeWithFontConstrainedToSizeLineBreakMode(const String& text, const Ref<UIFont>& font, CGSize size,
                                                  NSLineBreakMode mode);
// In the current context and its fill colour; answers the size that was taken.
CGSize drawInRectWithFontLineBreakModeAlignment(const String& text, CGRect rect, const Ref<UIFont>& font,
                                                NSLineBreakMode mode, NSTextAlignment alignment);

CGRect boundingRectWithSizeOptionsContext(const Ref<NSAttributedString>& text, CGSize size, int64_t options,
                                          std::nullptr_t context);
void drawInRect(const Ref<NSAttributedString>& text, CGRect rect);
