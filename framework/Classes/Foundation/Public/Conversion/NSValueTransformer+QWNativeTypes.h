// Converts values to numbers, classes and selectors, and the labels of enumerations to numbers and back.
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWEnumDescriptor.h"
#include "platform/Foundation/NSValueTransformer.h"

// Accepts strings and numbers. NSNull gives 0, false or null. A null `value` gives 0 as a number, but a space as a
// character, and therefore true as a boolean. For any other object, an assertion fails, and the result is 0 or null.
bool convertBoolFromObject(const Object& value);  // accepts yes, true, no, false and numbers
int8_t convertCharFromObject(const Object& value);
uint8_t convertUnsignedCharFromObject(const Object& value);
int16_t convertShortFromObject(const Object& value);
uint16_t convertUnsignedShortFromObject(const Object& value);
int64_t convertIntegerFromObject(const Object& value);
uint64_t convertUnsignedIntFromObject(const Object& value);
int64_t convertLongFromObject(const Object& value);
uint64_t convertUnsignedLongFromObject(const Object& value);
int64_t convertLongLongFromObject(const Object& value);
uint64_t convertUnsignedLongLongFromObject(const Object& value);
double convertFloatFromObject(const Object& value);  // rounded to single precision
double convertDoubleFromObject(const Object& value);

Class* convertClassFromObject(const Object& value);
Selector convertSelectorFromObject(const Object& value);

// The labels of a bit mask are separated by "|". An unknown label counts as 0.
int64_t parseStringToEnumBitMask(Key text, const Ref<QWEnumDescriptor>& descriptor, bool bitMask);
int64_t convertEnumFromObjectWithEnumDescriptorBitMask(const Object& value, const Ref<QWEnumDescriptor>& descriptor,
                                                       bool bitMask);
String convertEnumToStringWithEnumDescriptorBitMask(int64_t value, const Ref<QWEnumDescriptor>& descriptor,
                                                    bool bitMask);
