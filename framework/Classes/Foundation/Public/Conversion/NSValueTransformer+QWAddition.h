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

// What a class answers to finish an object that was filled from a dictionary.
inline constexpr Open<void(NSObject&)> postProcessAfterConversion{"postProcessAfterConversion"};

// The names of converters, none where there is none.
Selector convertFromObjectSelector(Class& target, const Object& value);
Selector convertFromObjectWithContentClassNameSelector(Class& target, const Object& value);
Selector convertToObjectSelector(Class& target, const Object& value);
Selector valueTransformerObjectSelector(Class& target, const Object& value);
