#include <algorithm>

#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWNativeTypes.h"
#include "framework/Classes/Foundation/Public/Conversion/StrictConversion.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/TextParts.h"
#include "platform/Runtime/Values/Values.h"

// ---- numbers

static const int* booleanWord(std::string_view text) {
  static constexpr std::pair<std::string_view, int> words[] = {{"yes", 1}, {"true", 1}, {"no", 0}, {"false", 0}};
  text = trimmed(text);
  for (auto& [word, value] : words)
    if (std::equal(text.begin(), text.end(), word.begin(), word.end(), [](char a, char b) { return (a | 32) == b; }))
      return &value;
  return nullptr;
}
static bool meansZero(std::string_view text) {
  auto digits = text.find_first_not_of(" \t+-.");
  return digits == text.npos || isdigit(text[digits]) || booleanWord(text);
}

// Parses a string with `text`, reads a number with `number`, and returns 0 for anything else.
template <class T>
static T readNumber(const Object& value, const char* kind, T (*text)(std::string_view), T (NSNumber::*number)() const) {
  if (is<NSString>(value)) {
    auto& string = *static_cast<NSString*>(value.root());
    auto result = text(string.utf8());
    if (!result && StrictConversion::isActive() && !meansZero(string.utf8()))
      StrictConversion::throwIfStrict(string.utf8(), "isn't a number");
    return result;
  }
  if (is<NSNumber>(value)) return (static_cast<NSNumber*>(value.root())->*number)();
  if (value && !is<NSNull>(value)) assertionFailure(std::string("invalid class for ") + kind);
  return 0;
}
static int64_t integerFromObject(const Object& value, const char* kind) {
  return readNumber(value, kind, leadingInteger, &NSNumber::integerValue);
}
// Also reads numbers above INT64_MAX, so that all unsigned numbers can be written and read again.
static int64_t leadingUnsigned(std::string_view text) {
  auto value = leadingInteger(text);
  return value == INT64_MAX ? int64_t(strtoull(std::string(text).c_str(), nullptr, 10)) : value;
}
static uint64_t unsignedFromObject(const Object& value, const char* kind) {
  return uint64_t(readNumber(value, kind, leadingUnsigned, &NSNumber::integerValue));
}
static double decimalFromObject(const Object& value, const char* kind) {
  return readNumber(value, kind, leadingDecimal, &NSNumber::doubleValue);
}

int16_t convertShortFromObject(const Object& value) { return int16_t(integerFromObject(value, "short")); }
uint16_t convertUnsignedShortFromObject(const Object& value) {
  return uint16_t(integerFromObject(value, "unsigned short"));
}
int64_t convertIntegerFromObject(const Object& value) { return integerFromObject(value, "int"); }
uint64_t convertUnsignedIntFromObject(const Object& value) { return unsignedFromObject(value, "unsigned int"); }
int64_t convertLongFromObject(const Object& value) { return integerFromObject(value, "long"); }
uint64_t convertUnsignedLongFromObject(const Object& value) { return unsignedFromObject(value, "unsigned long"); }
int64_t convertLongLongFromObject(const Object& value) { return integerFromObject(value, "long long"); }
uint64_t convertUnsignedLongLongFromObject(const Object& value) {
  return unsignedFromObject(value, "unsigned long long");
}
double convertFloatFromObject(const Object& value) { return float(decimalFromObject(value, "float")); }
double convertDoubleFromObject(const Object& value) { return decimalFromObject(value, "double"); }

// ---- characters and booleans

static int64_t booleanOrInteger(std::string_view text) {
  auto known = booleanWord(text);
  return known ? *known : leadingInteger(text);
}
static int64_t characterFromObject(const Object& value, const char* kind) {
  return value ? readNumber(value, kind, booleanOrInteger, &NSNumber::integerValue) : ' ';
}
int8_t convertCharFromObject(const Object& value) { return int8_t(characterFromObject(value, "char")); }
uint8_t convertUnsignedCharFromObject(const Object& value) {
  return uint8_t(characterFromObject(value, "unsigned char"));
}
bool convertBoolFromObject(const Object& value) { return convertCharFromObject(value) != 0; }

// ---- classes and selectors

Class* convertClassFromObject(const Object& value) {
  if (auto name = as<NSString>(value)) return Class::named(name);
  if (!is<NSNull>(value)) assertionFailure("invalid class for Class");
  return nullptr;
}
Selector convertSelectorFromObject(const Object& value) {
  if (auto name = as<NSString>(value)) return Selector(name);
  if (!is<NSNull>(value)) assertionFailure("invalid class for selector");
  return {};
}

static String textFromClass(Class&, const Object& value) { return value->description(); }
[[maybe_unused]] static const bool extended =
    Class::theClass().extend({operation<textFromClass>("convertToNSString:")});

// ---- enumerations

int64_t parseStringToEnumBitMask(Key text, const Ref<QWEnumDescriptor>& descriptor, bool bitMask) {
  int64_t value = 0;
  auto labels = descriptor->valuesAndLabels();
  auto add = [&](std::string_view label) {
    label = trimmed(label);
    auto number = labels->objectForKey(Key(label));
    if (!number && !label.empty()) {
      StrictConversion::throwIfStrict(label, "isn't a label of " + descriptor->name()->utf8());
      NSLog("'%@' isn't a label of %@", Key(label), descriptor->name());
    }
    value |= unboxed<int64_t>(number);
  };
  bitMask ? forEachPart(text, '|', add) : add(text);
  return value;
}
int64_t convertEnumFromObjectWithEnumDescriptorBitMask(const Object& value, const Ref<QWEnumDescriptor>& descriptor,
                                                       bool bitMask) {
  if (auto text = as<NSString>(value)) return parseStringToEnumBitMask(text, descriptor, bitMask);
  return integerFromObject(value, "enum");
}

String convertEnumToStringWithEnumDescriptorBitMask(int64_t value, const Ref<QWEnumDescriptor>& descriptor,
                                                    bool bitMask) {
  auto labels = make<NSMutableArray>();
  auto numbersByLabel = descriptor->valuesAndLabels();
  for (auto& entry : *numbersByLabel) {
    auto number = unboxed<int64_t>(entry.value);
    if (!bitMask && number == value) return as<NSString>(entry.key);
    if (bitMask && number && (value & number) == number) labels->addObject(entry.key);
  }
  return labels->componentsJoinedByString(" | ");
}
