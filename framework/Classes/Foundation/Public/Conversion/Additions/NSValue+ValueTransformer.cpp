#include "framework/Classes/Foundation/Public/Helpers/QWDebugLog.h"
#include "platform/CoreLocation/CLLocationCoordinate2D.h"
#include "platform/Graphics/CGGeometry.h"
#include "platform/Runtime/Values.h"

// Geometry is a row of numbers, as it is in texts.
static constexpr struct {
  const char* encoding;
  size_t numbers;
} rows[] = {{Boxed<CGSize>::encoding, 2},       {Boxed<CGPoint>::encoding, 2},
            {Boxed<CGRect>::encoding, 4},       {Boxed<CGAffineTransform>::encoding, 6},
            {Boxed<UIEdgeInsets>::encoding, 4}, {Boxed<CLLocationCoordinate2D>::encoding, 2}};

// Numbers that came from a text are in single precision: 0.3 stays 0.3.
static String numberText(double number) {
  bool isSingle = float(number) == number;
  return as<NSNumber>(isSingle ? box(float(number)) : box(number))->stringValue();
}

// For other structures NSValue may have an operation that is named after their members.
static String textFromStructure(const Ref<NSValue>& value) {
  std::string_view encoding = value->encoding();
  auto members = encoding.substr(encoding.find('=') + 1);
  if (!members.empty()) members.remove_suffix(1);
  auto name = "convertFormat_" + std::string(members) + "_toNSString";
  if (answers(NSValue::theClass(), name + ":")) return as<NSString>(send(NSValue::theClass(), name + ":", {value}));
  QWDebugLog(value,
             "Unsupported Conversion of NSValue : %@ with format : %@. Returning empty string.\n"
             "Please implements clas method on NSValue [+(NSString*)%@:(NSValue*)value]",
             value, members, name);
  return "";
}

static String textFromValue(Class&, const Ref<NSValue>& value) {
  for (auto& row : rows) {
    double numbers[6];
    if (!value->read(numbers, row.numbers * sizeof(double), row.encoding)) continue;
    auto texts = make<NSMutableArray>();
    for (size_t i = 0; i < row.numbers; ++i) texts->addObject(numberText(numbers[i]));
    return texts->componentsJoinedByString(" ");
  }
  return textFromStructure(value);
}

[[maybe_unused]] static const bool extended =
    NSValue::theClass().extend({operation<textFromValue>("convertToNSString:")});
