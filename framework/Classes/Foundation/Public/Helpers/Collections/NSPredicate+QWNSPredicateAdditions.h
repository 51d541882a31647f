// Predicates for the validation of properties.
#pragma once
#include "platform/Foundation/Text/NSPredicate.h"

Ref<NSPredicate> predicateForFloatInRange(NSRange range);  // including both ends
Ref<NSPredicate> predicateForValidString();                // a string that isn't empty
// Accepts strings with 1 to `maximum` - 1 characters.
Ref<NSPredicate> predicateForValidStringWithMaximumLength(uint64_t maximum);
