/*
 * Turns the raw entries of a style into typed values and writes most results back, so that later
 * reads find the finished type. The getters for objects, numbers and structures share
 * convertedValue, which converts an entry and logs it if that fails. Lists take their own path in
 * arrayForKey, because their elements must be checked one by one. setObjectForKeyInProperty serves
 * callers that set a property: it lets exceptions through and writes back only values of the
 * classes in resourceTypes.
 */
#include <algorithm>

#include "framework/Classes/Foundation/Public/CascadingTree/NSMutableDictionary+QWCascadingTree.h"
#include "framework/Classes/Foundation/Public/Conversion/Additions/NSArray+QWValueTransformer.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWCGTypes.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWNativeTypes.h"
#include "framework/Classes/Foundation/Public/Conversion/StrictConversion.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Styles/NSMutableDictionary+QWStyleParsing.h"
#include "platform/Foundation/Time/NSDate.h"
#include "platform/Foundation/Web/NSURL.h"
#include "platform/Graphics/UIImage.h"

// Makes an explicit null in a style the same as a missing entry for all getters that use this.
static Object nonNullValue(const MutableDictionary& style, Key key) {
  auto value = style->objectForKey(key);
  return is<NSNull>(value) ? Object() : value;
}

// The keys whose problems were already logged. One style is often applied to hundreds of rows, but each problem is only
// logged once.
static constexpr Attached<Ref<NSMutableSet>> reportedKeys{"leftOut"};

// The set of reported keys is attached to the style itself, so the same key is logged again for
// another style.
void logIgnoredEntry(const MutableDictionary& style, Key key, const NSException& problem) {
  auto reported = reportedKeys(*style);
  if (!reported) reportedKeys.set(*style, reported = make<NSMutableSet>());
  String name = std::string(key);
  if (reported->containsObject(name)) return;
  reported->addObject(name);
  NSLog("'%@' in the style '%@' is left out: %@", key, path(style), problem.reason);
}

// Returns the value if it already has the type T. Otherwise converts it and stores the result in the style.
template <class T>
static Ref<T> convertedValue(const MutableDictionary& style, Key key, FunctionRef<Object(const Object&)> convert) {
  auto value = nonNullValue(style, key);
  // A missing entry also leaves here, as a null reference.
  if (!value || is<T>(value)) return Ref<T>::known(value.root());
  // Must be in place before the conversion starts, and stays until the function returns.
  StrictConversion strict;
  Ref<T> result;
  try {
    result = as<T>(convert(value));
  } catch (const NSException& e) {
    logIgnoredEntry(style, key, e);
  }
  // After a failure the original entry stays, so each later read tries again and returns null
  // again. Only the log message isn't repeated.
  if (result) style->setObjectForKey(result, std::string(key));
  return result;
}

// ---- objects

template <class T>
static Ref<T> objectForKey(const MutableDictionary& style, Key key) {
  return convertedValue<T>(style, key, [](const Object& value) { return transformToClass(value, &T::theClass()); });
}
Ref<UIColor> colorForKey(const MutableDictionary& style, Key key) { return objectForKey<UIColor>(style, key); }
Ref<UIImage> imageForKey(const MutableDictionary& style, Key key) { return objectForKey<UIImage>(style, key); }

template <class T>
static Array arrayForKey(const MutableDictionary& style, Key key) {
  auto value = as<NSArray>(nonNullValue(style, key));
  auto isConverted = [](const Object& element) { return is<T>(element); };
  // One element of the wrong type is enough to convert the whole list. An empty list is returned
  // as it is.
  if (!value || std::all_of(value->begin(), value->end(), isConverted)) return value;
  StrictConversion strict;
  try {
    // One unreadable element makes the whole list fail: the result is null, and the original list
    // stays in the style.
    Array result = convertFromNSArrayWithContentClassName(value, T::theClass().name());
    style->setObjectForKey(result, std::string(key));
    return result;
  } catch (const UnreadableText& e) {
    // Other exceptions than UnreadableText reach the caller here, whereas convertedValue catches
    // every NSException.
    logIgnoredEntry(style, key, e);
    return {};
  }
}
Array colorArrayForKey(const MutableDictionary& style, Key key) { return arrayForKey<UIColor>(style, key); }
Array cgFloatArrayForKey(const MutableDictionary& style, Key key) { return arrayForKey<NSNumber>(style, key); }

// Nothing is written back, so the style keeps the text before localization, and each call looks it
// up again.
String stringForKey(const MutableDictionary& style, Key key) {
  auto value = nonNullValue(style, key);
  if (!value) return {};
  if (is<NSString>(value)) return QWLocalizedStringWithString(as<NSString>(value));
  assertionFailure("invalid class for string");
  return {};
}

// ---- numbers

template <class T>
static T numberForKey(const MutableDictionary& style, Key key, FunctionRef<T(const Object&)> convert) {
  // Results are stored as NSNumber. The text "0.5" is converted once and then read as a number,
  // while an entry that already is a number never reaches `convert`. A null result is unboxed as
  // zero.
  return unboxed<T>(convertedValue<NSNumber>(style, key, [&](const Object& value) { return box(convert(value)); }));
}

int64_t enumValueForKeyWithEnumDescriptor(const MutableDictionary& style, Key key,
                                          const Ref<QWEnumDescriptor>& labels) {
  return numberForKey<int64_t>(style, key, [&](const Object& value) {
    return convertEnumFromObjectWithEnumDescriptorBitMask(value, labels, labels->isBitMask());
  });
}
int64_t bitMaskValueForKeyWithEnumDescriptor(const MutableDictionary& style, Key key,
                                             const Ref<QWEnumDescriptor>& labels) {
  return numberForKey<int64_t>(style, key, [&](const Object& value) {
    return convertEnumFromObjectWithEnumDescriptorBitMask(value, labels, true);
  });
}
CGFloat cgFloatForKey(const MutableDictionary& style, Key key) {
  // Narrowing to float here makes the stored number equal to what unboxing as float returns on
  // later reads.
  return numberForKey<float>(style, key, [](const Object& value) { return float(convertFloatFromObject(value)); });
}
int64_t integerForKey(const MutableDictionary& style, Key key) {
  return numberForKey<int64_t>(style, key, [](const Object& value) { return convertIntegerFromObject(value); });
}
bool boolForKey(const MutableDictionary& style, Key key) {
  return numberForKey<bool>(style, key, [](const Object& value) { return convertBoolFromObject(value); });
}

// ---- structures

template <class T, T (*convert)(const Object&)>
static T structureForKey(const MutableDictionary& style, Key key) {
  // The converter is a template argument, so each structure type gets its own instance. The result
  // is boxed as an NSValue for storing.
  return unboxed<T>(convertedValue<NSValue>(style, key, [&](const Object& value) { return box(convert(value)); }));
}
CGSize cgSizeForKey(const MutableDictionary& style, Key key) {
  return structureForKey<CGSize, convertCGSizeFromObject>(style, key);
}
CGRect cgRectForKey(const MutableDictionary& style, Key key) {
  return structureForKey<CGRect, convertCGRectFromObject>(style, key);
}
UIEdgeInsets edgeInsetsForKey(const MutableDictionary& style, Key key) {
  return structureForKey<UIEdgeInsets, convertUIEdgeInsetsFromObject>(style, key);
}

// ---- properties

const Ref<NSSet>& resourceTypes() {
  // Created on first use and never destroyed, so it stays valid during program exit.
  static auto& types = *new Ref<NSSet>(
      make<NSSet>(arrayOf(&NSString::theClass(), &NSURL::theClass(), &UIColor::theClass(), &UIImage::theClass(),
                          &NSNumber::theClass(), &NSValue::theClass(), &NSDate::theClass(), &NSIndexPath::theClass())));
  return types;
}

// A function of its own, so that strict conversion has ended before the caller localizes text and
// sets the property.
static Object transformStrictly(const Object& value, const Ref<QWProperty>& property) {
  StrictConversion strict;
  return transformInProperty(value, property);
}
Object setObjectForKeyInProperty(const MutableDictionary& style, const Object& key, const Ref<QWProperty>& property) {
  auto value = style->objectForKey(key);
  auto result = transformStrictly(value, property);
  // The property gets the localized text, but the style and the return value keep the original. A
  // caller that passes the value on must localize it itself.
  if (is<NSString>(result)) property->setValue(QWLocalizedStringWithString(as<NSString>(result)));
  // The text of a color is replaced by the UIColor, which all objects with the style can share. A
  // list of views isn't stored, so the next object gets views of its own.
  if (result && !equal(result, value) && resourceTypes()->containsObject(&result->isa()))
    style->setObjectForKey(result, key);
  return result;
}
