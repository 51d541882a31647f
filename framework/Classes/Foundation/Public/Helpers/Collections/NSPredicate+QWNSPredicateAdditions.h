// Ready-made predicates for the validation of properties.
#pragma once
#include "platform/Foundation/Text/NSPredicate.h"

Ref<NSPredicate> predicateForFloatInRange(NSRange range);                     // both ends included
Ref<NSPredicate> predicateForValidString();                                   // a text that isn't empty
Ref<NSPredicate> predicateForValidStringWithMaximumLength(uint64_t maximum);  // such a text, shorter than the maximum
