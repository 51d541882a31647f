#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWNativeTypes.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "platform/Graphics/UIFont.h"

// Expects the name and the size of the font. A name with spaces only works in a list, because strings are split at
// spaces.
static Ref<UIFont> fontFromParts(Class&, const Array& parts) {
  auto name = parts->count() == 2 ? as<NSString>(parts[0]) : String();
  if (name) return UIFont::fontWithNameSize(name, convertFloatFromObject(parts[1]));
  QWDebugLog(parts, "Invalid font format : %@", parts);
  return UIFont::systemFontOfSize(18);
}
static Ref<UIFont> fontFromText(Class& receiver, const String& text) {
  return fontFromParts(receiver, text->componentsSeparatedByString(" "));
}
static String textFromFont(Class&, const Ref<UIFont>& font) {
  return format("%@,%.0f", font->fontName(), font->pointSize());
}

[[maybe_unused]] static const bool extended = UIFont::theClass().extend({
    operation<fontFromText>("convertFromNSString:"),
    operation<fontFromParts>("convertFromNSArray:"),
    operation<textFromFont>("convertToNSString:"),
});
