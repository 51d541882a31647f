// Turns loose values, as files and forms hold them, into what a property or a class takes.
//
// Nobody registers a converter. It is an operation of a class that is found by its name, with the names of the classes
// or of their superclasses in it, the most derived first:
//
//   convertFromNSString:                        on the class to convert to
//   convertFromNSArray:withContentClassName:    the same for a list whose elements have a class
//   convertToNSString:                          on the class of the value
//   convertUIColorFromObject:                   on NSValueTransformer; structures have only this one
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWProperty.h"
#include "platform/Foundation/NSValueTransformer.h"

// Converts the value to what the property holds, sets it, and answers what was set.
Object transformInProperty(const Object& value, const Ref<QWProperty>& property);
Object transformToClassInProperty(const Object& value, Class* target, const Ref<QWProperty>& property);
Object transformToClass(const Object& value, Class* target);

// The property's present value as an object of the class, written with the property's labels or date format.
Object transformPropertyToClass(const Ref<QWProperty>& property, Class* target);

// Sets every property that the dictionary has an entry for.
void transformToObject(const Dictionary& source, const Object& target);

// Finishes an object that was filled from a dictionary. Every class answers it, most do nothing.
inline constexpr Open<void(NSObject&)> postProcessAfterConversion{"postProcessAfterConversion"};

// The names of converters, none where there is none.
Selector convertFromObjectSelector(Class& target, const Object& value);
Selector convertFromObjectWithContentClassNameSelector(Class& target, const Object& value);
Selector convertToObjectSelector(Class& target, const Object& value);
Selector valueTransformerObjectSelector(Class& target, const Object& value);

// What a search found is kept by the class of the value, the one to convert to and that of a list's elements. An
// entry has the class that converts and its operation; one that is registered takes the place of the search.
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
Dictionary converterWithIdentifier(const QWNSValueTransformerIdentifier& identifier);  // empty when there is none
void registerConverterWithIdentifierSelectorClassSelector(const QWNSValueTransformerIdentifier& identifier,
                                                          Class& selectorClass, Selector selector);
