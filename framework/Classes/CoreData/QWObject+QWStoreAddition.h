// The live model objects by their identifiers.
#pragma once
#include "platform/Runtime/NSString.h"

Object objectWithUniqueId(Key uniqueId);  // empty when there is none any more
void registerObjectWithUniqueId(const Object& object,
                                Key uniqueId);  // without owning it; nothing without an identifier
