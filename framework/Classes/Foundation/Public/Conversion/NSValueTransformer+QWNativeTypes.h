// Loose values as numbers, labels, classes and operations, and labels back as texts.
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWEnumDescriptor.h"
#include "platform/Foundation/NSValueTransformer.h"

// Texts are read, numbers taken as they are. Nothing is 0, but a space for characters, and so YES as a boolean; NSNull
// is 0 and NO. Anything else is reported and 0.
bool convertBoolFromObject(const Object& value);  // yes, true, 1; no, false, 0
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
double convertFloatFromObject(const Object& value);  // in single precision
double convertDoubleFromObject(const Object& value);

Class* convertClassFromObject(const Object& value);
Selector convertSelectorFromObject(const Object& value);

// Labels; of a bit mask, several with "|" between them. A text that is no label is 0.
int64_t parseStringToEnumBitMask(Key text, const Ref<QWEnumDescriptor>& descriptor, bool bitMask);
int64_t convertEnumFromObjectWithEnumDescriptorBitMask(const Object& value, const Ref<QWEnumDescriptor>& descriptor,
                                                       bool bitMask);
String convertEnumToStringWithEnumDescriptorBitMask(int64_t value, const Ref<QWEnumDescriptor>& descriptor,
                                                    bool bitMask);
