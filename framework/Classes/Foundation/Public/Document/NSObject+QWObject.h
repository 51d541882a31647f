// Copy and compare any two objects property by property. The properties' extended attributes tell which ones count.
#pragma once
#include "platform/Runtime/Runtime.h"

// Copies the properties of the other object to the receiver, which should be of the same class or a subclass.
inline constexpr Open<void(NSObject&, const Object&)> copyPropertiesFromObject{"copyPropertiesFromObject:"};

// Also returns false if `other` is of another class than `object`, unless it is a subclass.
bool isEqualToObject(const Object& object, const Object& other);
