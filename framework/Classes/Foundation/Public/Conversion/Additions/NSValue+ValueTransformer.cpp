#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/TextParts.h"
#include "platform/CoreLocation/CLLocationCoordinate2D.h"
#include "platform/Graphics/CGGeometry.h"
#include "platform/Runtime/Values/Values.h"

// Geometric structures are written as numbers with spaces between them, such as "10 20".
template <class T>
static String numbersOf(const Ref<NSValue>& value) {
  double numbers[sizeof(T) / sizeof(double)];
  return value->read(numbers, sizeof numbers, Boxed<T>::encoding) ? numbersText(numbers) : "";
}
static constexpr struct {
  std::string_view encoding;
  String (*text)(const Ref<NSValue>&);
} geometryConverters[] = {{Boxed<CGSize>::encoding, numbersOf<CGSize>},
                          {Boxed<CGPoint>::encoding, numbersOf<CGPoint>},
                          {Boxed<CGRect>::encoding, numbersOf<CGRect>},
                          {Boxed<CGAffineTransform>::encoding, numbersOf<CGAffineTransform>},
                          {Boxed<UIEdgeInsets>::encoding, numbersOf<UIEdgeInsets>},
                          {Boxed<CLLocationCoordinate2D>::encoding, numbersOf<CLLocationCoordinate2D>}};

// For other structures, calls the operation of NSValue that is named after the types of their members, if there is one.
static String textFromStructure(const Ref<NSValue>& value) {
  std::string_view encoding = value->encoding();
  auto members = encoding.substr(encoding.find('=') + 1);
  if (!members.empty()) members.remove_suffix(1);
  auto name = "convertFormat_" + std::string(members) + "_toNSString";
  if (hasOperation(NSValue::theClass(), name + ":"))
    return as<NSString>(send(NSValue::theClass(), name + ":", {value}));
  QWDebugLog(value,
             "Unsupported Conversion of NSValue : %@ with format : %@. Returning empty string.\n"
             "Please implements clas method on NSValue [+(NSString*)%@:(NSValue*)value]",
             value, members, name);
  return "";
}

static String textFromValue(Class&, const Ref<NSValue>& value) {
  for (auto& known : geometryConverters)
    if (known.encoding == value->encoding()) return known.text(value);
  return textFromStructure(value);
}

[[maybe_unused]] static const bool extended = NSValue::theClass().extend({
    operation<textFromValue>("convertToNSString:"),
    classOperation<numbersOf<CGSize>>("convertCGSizeToNSString:"),
    classOperation<numbersOf<CGPoint>>("convertCGPointToNSString:"),
    classOperation<numbersOf<CGRect>>("convertCGRectToNSString:"),
    classOperation<numbersOf<CGAffineTransform>>("convertCGAffineTransformToNSString:"),
    classOperation<numbersOf<UIEdgeInsets>>("convertUIEdgeInsetsToNSString:"),
    classOperation<numbersOf<CLLocationCoordinate2D>>("convertCLLocationCoordinate2DToNSString:"),
});
