// Converts objects to JSON and back.
#pragma once
#include "platform/Foundation/Files/NSData.h"

// Returns strings, lists, dictionaries and numbers as JSON without white space. Booleans are written as 1 and 0, all
// other objects as null. A class can override this operation.
inline constexpr Open<String(NSObject&)> JSONRepresentation{"JSONRepresentation"};

// Comments are allowed. Text after the first value is ignored.
Object objectFromJSONDataError(const Data& data, Ref<NSError>* error);
inline Object objectFromJSONData(const Data& data) { return objectFromJSONDataError(data, nullptr); }
