// A look at an object that somebody else holds. It counts no reference, which as() does and which costs more than most
// looks.
#pragma once
#include "platform/Runtime/Class.h"

template <class T>
T* peek(const Object& object) {  // null when it is no such object
  return is<T>(object) ? static_cast<T*>(object.root()) : nullptr;
}
