/*
 * Creates Core Image filters from a name or from a dictionary with a name and attributes. The
 * converters are registered with CIFilter under the names of their operations. For a dictionary,
 * the filter first gets its defaults; then each attribute's key is translated, and its value is
 * converted to the class that the filter itself reports for that input. Attributes that don't fit
 * are skipped, so the defaults remain.
 */
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWCGTypes.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/TextParts.h"
#include "platform/Graphics/CIFilter.h"
#include "platform/Graphics/UIImage.h"

// ---- names of inputs

static constexpr struct {
  double since;  // the first system version that has this key
  const char *constant, *key;
} inputKeys[] = {
    {5, "kCIInputImageKey", "inputImage"},
    {5, "kCIInputBackgroundImageKey", "inputBackgroundImage"},
    {5, "kCIOutputImageKey", "outputImage"},
    {6, "kCIInputVersionKey", "InputVersion"},
    {7, "kCIInputExtentKey", "inputExtent"},
    {7, "kCIInputTargetImageKey", "inputTargetImage"},
    {7, "kCIInputMaskImageKey", "inputMaskImage"},
    {7, "kCIInputContrastKey", "inputContrast"},
    {7, "kCIInputBrightnessKey", "inputBrightness"},
    {7, "kCIInputColorKey", "inputColor"},
    {7, "kCIInputSaturationKey", "inputSaturation"},
    {7, "kCIInputEVKey", "inputEV"},
    {7, "kCIInputIntensityKey", "inputIntensity"},
    {7, "kCIInputSharpnessKey", "inputSharpness"},
    {7, "kCIInputWidthKey", "inputWidth"},
    {7, "kCIInputAngleKey", "inputAngle"},
    {7, "kCIInputRadiusKey", "inputRadius"},
    {7, "kCIInputCenterKey", "inputCenter"},
    {7, "kCIInputAspectRatioKey", "inputAspectRatio"},
    {7, "kCIInputScaleKey", "inputScale"},
    {7, "kCIInputTransformKey", "inputTransform"},
    {7, "kCIInputTimeKey", "inputTime"},
};

// Built on first use and never released. Constants newer than the running system are left out: on
// 6.1, "kCIInputVersionKey" is known but "kCIInputRadiusKey" is not.
static Dictionary predefinedKeysDictionary() {
  static const auto& all = *new Dictionary([] {
    auto keys = make<NSMutableDictionary>();
    double version = leadingDecimal(QWOSVersion()->utf8());
    for (auto& entry : inputKeys)
      if (version >= entry.since) keys->setObjectForKey(String(entry.key), String(entry.constant));
    return keys;
  }());
  return all;
}

// ---- conversion by the class of the input

static Object vectorFromValue(const Object& value) {
  auto text = as<NSString>(value);
  if (!text) return {};
  std::vector<CGFloat> numbers;
  // Each part becomes one component, so "10 20" gives a vector of two.
  forEachPart(text->utf8(), ' ', [&](std::string_view part) { numbers.push_back(numberIn(part)); });
  return make<CIVector>(std::move(numbers));
}
static Object colorFromValue(const Object& value) {
  // The detour over UIColor lets an input take every form that the conversion to UIColor accepts.
  auto color = as<UIColor>(transformToClass(value, &UIColor::theClass()));
  return color ? Object(make<CIColor>(color->CGColor())) : Object();
}
static Object imageFromValue(const Object& value) {
  auto image = as<UIImage>(transformToClass(value, &UIImage::theClass()));
  // A UIImage can lack a CGImage, for instance if it was made from a CIImage. The result is then
  // null, and the input keeps its default.
  return image && image->CGImage() ? Object(make<CIImage>(image->CGImage())) : Object();
}

static constexpr struct {
  const char* className;
  // Returns null if the value cannot be used, which tells the caller to leave the input alone.
  Object (*convert)(const Object&);
} inputClasses[] = {
    {"NSNumber", [](const Object& value) { return transformToClass(value, &NSNumber::theClass()); }},
    {"CIVector", vectorFromValue},
    {"CIColor", colorFromValue},
    {"CIImage", imageFromValue},
    {"CGAffineTransform", [](const Object& value) { return box(convertCGAffineTransformFromObject(value)); }},
};
static Object inputFromValue(const Object& value, const String& className) {
  for (auto& c : inputClasses)
    if (className->isEqualToString(c.className)) return c.convert(value);
  // Inputs of a class that is not in the table get the value unconverted.
  return value;
}

// ---- filters

static Ref<CIFilter> filterFromText(Class&, const String& name) {
  auto filter = CIFilter::filterWithName(name);
  // Sets all inputs to their defaults, which stay in place for those that a description leaves
  // out.
  if (filter) filter->setDefaults();
  return filter;
}

// Expects a dictionary such as {"name": "CIGaussianBlur", "attributes": {"kCIInputRadiusKey": "4"}}.
static Ref<CIFilter> filterFromDictionary(Class& receiver, const Dictionary& description) {
  auto name = description["name"];
  auto filter = filterFromText(receiver, as<NSString>(name));
  if (!filter) {
    QWDebugLog(description, "Could not create CIFilter with name : '%@'", name);
    return {};
  }
  auto values = as<NSDictionary>(description["attributes"]);
  if (!values) return filter;

  auto inputs = filter->attributes();
  for (auto& entry : *values) {
    auto predefined = predefinedKeysDictionary()->objectForKey(entry.key);
    // Both spellings work: "kCIInputRadiusKey" is translated to "inputRadius", and "inputRadius"
    // is used as it is.
    auto key = predefined ? predefined : entry.key;
    auto input = as<NSDictionary>(inputs->objectForKey(key));
    // The filter has no such input, so the attribute is skipped without a message.
    if (!input) continue;
    if (auto value = inputFromValue(entry.value, as<NSString>(input[kCIAttributeClass])))
      filter->setValueForKey(value, as<NSString>(key)->utf8());
  }
  return filter;
}

// The variable exists only so that its initialization registers the converters at startup.
[[maybe_unused]] static const bool extended = CIFilter::theClass().extend({
    classOperation<predefinedKeysDictionary>("predefinedKeysDictionary"),
    operation<filterFromText>("convertFromNSString:"),
    operation<filterFromDictionary>("convertFromNSDictionary:"),
});
