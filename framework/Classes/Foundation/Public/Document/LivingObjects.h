// The records that are alive, by their identifiers. They are not owned.
#pragma once
#include "platform/Runtime/Values/NSString.h"

Object objectWithUniqueId(Key uniqueId);  // empty when there is none any more
// In place of the one that had it before; nothing without an identifier.
void registerObjectWithUniqueId(const Object& object, Key uniqueId);
