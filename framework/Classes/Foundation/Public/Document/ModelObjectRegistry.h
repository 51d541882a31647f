// Finds model objects in memory by their identifiers. Registered objects aren't retained.
#pragma once
#include "platform/Runtime/Values/NSString.h"

Object objectWithUniqueId(Key uniqueId);  // null if no such object exists
// Replaces the object that was registered with this identifier before. Does nothing if the identifier is null.
void registerObjectWithUniqueId(const Object& object, Key uniqueId);
