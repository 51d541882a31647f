// Returns a pointer to an object that the caller keeps alive. as() would retain the object, which costs more than most
// uses of it.
#pragma once
#include "platform/Runtime/Class.h"

template <class T>
T* peek(const Object& object) {  // returns null if the object isn't a T
  return is<T>(object) ? static_cast<T*>(object.root()) : nullptr;
}
