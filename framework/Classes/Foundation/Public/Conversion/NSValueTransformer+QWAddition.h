// Converts values from files and forms to the type of a property or to a class.
//
// Converters are operations that are found by their names, which contain the name of a class or of one of its
// superclasses. The most derived class is tried first:
//
//   convertFromNSString:                        on the class to convert to
//   convertFromNSArray:withContentClassName:    the same for a list whose elements have a declared class
//   convertToNSString:                          on the class of the value
//   convertUIColorFromObject:                   on NSValueTransformer; the only one for structures
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWProperty.h"
#include "platform/Foundation/NSValueTransformer.h"

// Converts the value to the type of the property, sets it, and returns the converted value.
Object transformInProperty(const Object& value, const Ref<QWProperty>& property);
Object transformToClassInProperty(const Object& value, Class* target, const Ref<QWProperty>& property);
Object transformToClass(const Object& value, Class* target);

// Converts the property's current value to the class, with the property's labels or date format.
Object transformPropertyToClass(const Ref<QWProperty>& property, Class* target);

// Sets each property for which the dictionary has an entry.
void transformToObject(const Dictionary& source, const Object& target);

// Called after transformInProperty() or transformToClass() has filled an object from a dictionary. A class can override
// it to finish the object.
inline constexpr Open<void(NSObject&)> postProcessAfterConversion{"postProcessAfterConversion"};

// These functions return the name of a converter, or an empty selector if there is none.
Selector convertFromObjectSelector(Class& target, const Object& value);
Selector convertFromObjectWithContentClassNameSelector(Class& target, const Object& value);
Selector convertToObjectSelector(Class& target, const Object& value);
Selector valueTransformerObjectSelector(Class& target, const Object& value);

// Converters are cached by the class of the value, the class to convert to, and the class of a list's elements. A cache
// entry has the class that converts and its operation. Registering a converter adds it to the cache, so no search is
// needed.
struct QWNSValueTransformerIdentifier {
  Class *sourceClass, *targetClass, *contentClass;
  friend bool operator==(const QWNSValueTransformerIdentifier&, const QWNSValueTransformerIdentifier&) = default;
};
inline constexpr char QWNSValueTransformerCacheClassTag[] = "QWNSValueTransformerCacheClassTag";
inline constexpr char QWNSValueTransformerCacheSelectorTag[] = "QWNSValueTransformerCacheSelectorTag";

inline QWNSValueTransformerIdentifier identifierForSourceClassTargetClassContentClass(Class* source, Class* target,
                                                                                      Class* content) {
  return {source, target, content};
}
inline QWNSValueTransformerIdentifier identifierForSourceClassTargetClass(Class* source, Class* target) {
  return {source, target, nullptr};
}
Dictionary converterWithIdentifier(const QWNSValueTransformerIdentifier& identifier);  // null if there is none
void registerConverterWithIdentifierSelectorClassSelector(const QWNSValueTransformerIdentifier& identifier,
                                                          Class& selectorClass, Selector selector);
