// Like `as`, but returns a plain pointer instead of retaining the object, which is faster. The caller must keep the
// object alive.
#pragma once
#include "platform/Runtime/Class.h"

template <class T>
T* peek(const Object& object) {  // null if the object isn't a T
  return is<T>(object) ? static_cast<T*>(object.root()) : nullptr;
}
