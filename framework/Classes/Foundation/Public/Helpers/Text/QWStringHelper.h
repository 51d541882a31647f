// Measures the size of text, rounded up to whole points.
#pragma once
#include "platform/Graphics/NSString+Drawing.h"

class QWStringHelper : public NSObject {
  OBJECT(QWStringHelper, NSObject)
  static CGSize sizeForTextFontConstrainedToSizeLineBreakMode(const String& text, const Ref<UIFont>& font, CGSize most,
                                                              NSLineBreakMode mode);
  static CGSize sizeForAttributedTextConstrainedToSize(const Ref<NSAttributedString>& text, CGSize most);
};
