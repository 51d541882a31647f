#include "framework/Classes/Foundation/Public/Helpers/Text/QWStringHelper.h"

#include <cmath>

#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"

IMPLEMENT(QWStringHelper)

CGSize QWStringHelper::sizeForTextFontConstrainedToSizeLineBreakMode(const String& text, const Ref<UIFont>& font,
                                                                     CGSize most, NSLineBreakMode mode) {
  if (!text || !font) return {};
  if (QWOSVersion()->floatValue() < 7) return sizeWithFontConstrainedToSizeLineBreakMode(text, font, most, mode);
  return sizeForAttributedTextConstrainedToSize(
      make<NSAttributedString>(text, dictionaryOf({{NSFontAttributeName, font}})), most);
}
CGSize QWStringHelper::sizeForAttributedTextConstrainedToSize(const Ref<NSAttributedString>& text, CGSize most) {
  auto size = boundingRectWithSizeOptionsContext(text, most, NSStringDrawingUsesLineFragmentOrigin, nullptr).size;
  return {std::ceil(size.width), std::ceil(size.height)};
}
