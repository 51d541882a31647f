#include <numbers>

#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWCGTypes.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWNativeTypes.h"
#include "framework/Classes/Foundation/Public/Conversion/StrictConversion.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/TextParts.h"
#include "platform/Runtime/Values/Values.h"

// ---- strings

CGSize parseStringToCGSize(const String& text) {
  auto [width, height] = numbersIn<2>(text->utf8(), "invalid size format");
  return {width, height};
}
CGPoint parseStringToCGPoint(const String& text) {
  auto [x, y] = numbersIn<2>(text->utf8(), "invalid point format");
  return {x, y};
}
CGRect parseStringToCGRect(const String& text) {
  auto [x, y, width, height] = numbersIn<4>(text->utf8(), "invalid rect format");
  return {{x, y}, {width, height}};
}
UIEdgeInsets parseStringToUIEdgeInsets(const String& text) {
  auto [top, left, bottom, right] = numbersIn<4>(text->utf8(), "invalid insets format");
  return {top, left, bottom, right};
}
CLLocationCoordinate2D parseStringToCLCoordinate2D(const String& text) {
  auto [latitude, longitude] = numbersIn<2>(text->utf8(), "invalid CLLocationCoordinate2D string format");
  return {latitude, longitude};
}
CGAffineTransform parseStringToCGAffineTransform(const String& text) {
  auto [a, b, c, d, tx, ty] = numbersIn<6>(text->utf8(), "invalid affine transform format");
  return {a, b, c, d, tx, ty};
}

// ---- dictionaries

static double numberForKey(const Dictionary& dictionary, const char* key) {
  return convertFloatFromObject(dictionary[key]);
}

CGSize parseDictionaryToCGSize(const Dictionary& d) { return {numberForKey(d, "width"), numberForKey(d, "height")}; }
CGPoint parseDictionaryToCGPoint(const Dictionary& d) { return {numberForKey(d, "x"), numberForKey(d, "y")}; }
CGRect parseDictionaryToCGRect(const Dictionary& d) {
  auto origin = d["origin"], size = d["size"];
  return {origin ? convertCGPointFromObject(origin) : CGPoint(), size ? convertCGSizeFromObject(size) : CGSize()};
}
UIEdgeInsets parseDictionaryToUIEdgeInsets(const Dictionary& d) {
  return {numberForKey(d, "top"), numberForKey(d, "left"), numberForKey(d, "bottom"), numberForKey(d, "right")};
}
CGAffineTransform parseDictionaryToCGAffineTransform(const Dictionary& d) {
  auto translation = d["translation"], scale = d["scale"];
  auto by = translation ? convertCGPointFromObject(translation) : CGPoint();
  auto times = scale && !is<NSNull>(scale) ? convertCGPointFromObject(scale) : CGPoint{1, 1};
  auto moved = CGAffineTransformTranslate({}, by.x, by.y);
  auto turned = CGAffineTransformRotate(moved, parseRotationAngleFromObject(d["rotation"]));
  return CGAffineTransformScale(turned, times.x, times.y);
}

double degreeToRadian(double degrees) { return degrees * std::numbers::pi / 180; }
double parseRotationAngleFromObject(const Object& value) {
  return is<NSNumber>(value) || is<NSString>(value) ? degreeToRadian(convertFloatFromObject(value)) : 0;
}

// ---- any value

namespace {

template <class T>
struct Reader {
  T (*text)(const String&);
  T (*dictionary)(const Dictionary&);  // null if dictionaries aren't accepted
  T valueForNull;
  const char* errorMessage;  // for objects of an unsuitable class; if null, they silently give the default value
};

}  // namespace

template <class T>
static T readStructure(const Object& value, const Reader<T>& reader) {
  if (!value) return reader.valueForNull;
  if (auto text = as<NSString>(value)) {
    if (text->length() && text->utf8().find_first_of("0123456789") == std::string::npos)
      StrictConversion::throwIfStrict(text->utf8(), "has no numbers");
    return reader.text(text);
  }
  if (auto dictionary = as<NSDictionary>(value); dictionary && reader.dictionary) return reader.dictionary(dictionary);
  T structure;
  if (Boxed<T>::unbox(value, structure)) return structure;
  if (reader.errorMessage && !is<NSNull>(value)) assertionFailure(reader.errorMessage);
  return {};
}

CGSize convertCGSizeFromObject(const Object& value) {
  return readStructure<CGSize>(value,
                               {parseStringToCGSize, parseDictionaryToCGSize, {10, 10}, "invalid class for cgsize"});
}
CGPoint convertCGPointFromObject(const Object& value) {
  return readStructure<CGPoint>(
      value, {parseStringToCGPoint, parseDictionaryToCGPoint, {10, 10}, "invalid class for cgpoint"});
}
CGRect convertCGRectFromObject(const Object& value) {
  return readStructure<CGRect>(
      value, {parseStringToCGRect, parseDictionaryToCGRect, {{0, 0}, {10, 10}}, "invalid class for cgrect"});
}
UIEdgeInsets convertUIEdgeInsetsFromObject(const Object& value) {
  return readStructure<UIEdgeInsets>(value, {parseStringToUIEdgeInsets, parseDictionaryToUIEdgeInsets, {}, nullptr});
}
CLLocationCoordinate2D convertCLLocationCoordinate2DFromObject(const Object& value) {
  return readStructure<CLLocationCoordinate2D>(value, {parseStringToCLCoordinate2D, nullptr, {}, nullptr});
}
CGAffineTransform convertCGAffineTransformFromObject(const Object& value) {
  return readStructure<CGAffineTransform>(
      value, {parseStringToCGAffineTransform, parseDictionaryToCGAffineTransform, {}, nullptr});
}

[[maybe_unused]] static const bool extended = NSValueTransformer::theClass().extend({
    classOperation<convertCGSizeFromObject>("convertCGSizeFromObject:"),
    classOperation<convertCGPointFromObject>("convertCGPointFromObject:"),
    classOperation<convertCGRectFromObject>("convertCGRectFromObject:"),
    classOperation<convertUIEdgeInsetsFromObject>("convertUIEdgeInsetsFromObject:"),
    classOperation<convertCLLocationCoordinate2DFromObject>("convertCLLocationCoordinate2DFromObject:"),
    classOperation<convertCGAffineTransformFromObject>("convertCGAffineTransformFromObject:"),
});
