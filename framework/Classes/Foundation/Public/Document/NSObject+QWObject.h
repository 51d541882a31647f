// Copies and compares any two objects property by property. The properties' extended attributes define which ones are
// copied and compared.
#pragma once
#include "platform/Runtime/Runtime.h"

// Copies the properties of the other object to the receiver, which should be of the same class or a subclass.
inline constexpr Open<void(NSObject&, const Object&)> copyPropertiesFromObject{"copyPropertiesFromObject:"};

// Compares the properties of both objects. Returns false if `other` is neither of the class of `object` nor of a
// subclass.
bool isEqualToObject(const Object& object, const Object& other);
