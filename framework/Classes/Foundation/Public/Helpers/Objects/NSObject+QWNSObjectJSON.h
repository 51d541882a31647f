// Objects as JSON and back.
#pragma once
#include "platform/Foundation/Files/NSData.h"

// Texts, lists, dictionaries and numbers are written without white space, truth values as 1 and 0, everything else as
// null. A class with a form of its own answers the operation itself.
inline constexpr Open<String(NSObject&)> JSONRepresentation{"JSONRepresentation"};

// Comments are allowed, and what stands after the first value is ignored.
Object objectFromJSONDataError(const Data& data, Ref<NSError>* error);
inline Object objectFromJSONData(const Data& data) { return objectFromJSONDataError(data, nullptr); }
