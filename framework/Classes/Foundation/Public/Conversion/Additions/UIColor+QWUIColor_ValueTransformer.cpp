#include <algorithm>
#include <charconv>

#include "framework/Classes/Foundation/Public/Conversion/NSObject+QWValueTransformer.h"
#include "framework/Classes/Foundation/Public/Conversion/StrictConversion.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIColor+QWUIColorAdditions.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/TextParts.h"
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceManager.h"
#include "platform/Foundation/NSValueTransformer.h"
#include "platform/Graphics/UIImage.h"
#include "platform/Runtime/Values/NSString.h"
#include "platform/Runtime/Values/NSValue.h"

using Parts = std::vector<std::string_view>;

// Accepts "1 0 0 0.5", or "255 0 0 128" if red, green or blue is greater than 1.
static Ref<UIColor> colorFromComponents(const Parts& parts) {
  auto at = [&](size_t i) { return std::max(0., numberIn(parts[i])); };
  bool hasAlpha = parts.size() == 4;
  if (std::max({at(0), at(1), at(2)}) <= 1)
    return UIColor::colorWithRedGreenBlueAlpha(at(0), at(1), at(2), hasAlpha ? at(3) : 1);
  auto whole = [&](size_t i) { return uint64_t(std::min(at(i), 255.)); };
  return colorWithRedIntGreenIntBlueIntAlphaInt(whole(0), whole(1), whole(2), hasAlpha ? whole(3) : 255);
}

// Accepts "#FF8000" and "0xFF8000", and an alpha value after a space.
static Ref<UIColor> colorFromHexadecimal(const Parts& parts) {
  auto digits = parts[0];
  if (digits.starts_with("#"))
    digits.remove_prefix(1);
  else if (digits.starts_with("0x"))
    digits.remove_prefix(2);
  else
    return {};
  uint32_t value = 0;
  auto read = std::from_chars(digits.data(), digits.data() + digits.size(), value, 16);
  if (read.ec != std::errc()) return {};
  auto color = colorWithRGBValue(value);
  return parts.size() > 1 ? color->colorWithAlphaComponent(numberIn(parts[1])) : color;
}

// The name comes from a file, so it may only call operations that return a color.
static Ref<UIColor> colorFromOperation(const String& name) {
  auto& colors = UIColor::theClass();
  auto operation = colors.operation(name);
  bool givesColor = operation && operation->signature == &Signature<Ref<UIColor>>::tag;
  return givesColor ? as<UIColor>(send(colors, name)) : Ref<UIColor>();
}

static Ref<UIColor> colorFromText(Class&, const String& text) {
  Parts parts;
  forEachPart(text->utf8(), ' ', [&](std::string_view part) { parts.push_back(part); });
  if (parts.size() >= 3) return colorFromComponents(parts);
  if (auto color = colorFromHexadecimal(parts)) return color;
  if (auto color = colorFromOperation(text)) return color;
  if (auto image = QWResourceManager::imageNamed(text)) return UIColor::colorWithPatternImage(image);
  StrictConversion::throwIfStrict(text->utf8(), "isn't a color");
  QWDebugLog(text, "Couldn't a valid format for converting color '%@'", text);
  return UIColor::clearColor();
}
static Ref<UIColor> colorFromNumber(Class&, const Ref<NSNumber>& number) {
  return colorWithRGBValue(uint64_t(number->integerValue()));
}
static Ref<UIColor> colorFromValue(Class&, const Ref<NSValue>&) { return UIColor::clearColor(); }
static String textFromColor(Class&, const Ref<UIColor>& color) {
  double parts[4];
  bool hasParts = color->getRedGreenBlueAlpha(&parts[0], &parts[1], &parts[2], &parts[3]);
  if (!hasParts) return color->description();
  for (auto& part : parts) part = std::clamp(part, 0., 1.);  // a number above 1 would be read as a number from 0 to 255
  return numbersText(parts);
}

[[maybe_unused]] static const bool extended = UIColor::theClass().extend({
    operation<colorFromText>("convertFromNSString:"),
    operation<colorFromNumber>("convertFromNSNumber:"),
    operation<colorFromValue>("convertFromNSValue:"),
    operation<textFromColor>("convertToNSString:"),
});

// ---- colors for layers

static CGColorRef convertCGColorRefFromObject(const Object& value) {
  if (auto color = as<CGColor>(value)) return color;
  auto color = is<UIColor>(value) ? as<UIColor>(value) : as<UIColor>(convertFromObject(UIColor::theClass(), value));
  return color ? color->CGColor() : CGColorRef();
}
[[maybe_unused]] static const bool converts = NSValueTransformer::theClass().extend(
    {classOperation<convertCGColorRefFromObject>("convertCGColorRefFromObject:")});
