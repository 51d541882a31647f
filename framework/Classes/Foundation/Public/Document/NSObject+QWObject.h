// Copying and comparing any two objects property by property, as their extended attributes say.
#pragma once
#include "platform/Runtime/Runtime.h"

// The receiver takes over what the other object has. It should be of the same class or of one derived from it.
inline constexpr Open<void(NSObject&, const Object&)> copyPropertiesFromObject{"copyPropertiesFromObject:"};

// False also when the other one is not of the first one's class.
bool isEqualToObject(const Object& object, const Object& other);
