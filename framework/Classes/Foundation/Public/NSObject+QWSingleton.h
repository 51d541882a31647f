// The instance of a class that the whole program shares.
#pragma once
#include "platform/Runtime/Runtime.h"

Object sharedInstance(Class& c);  // created at the first call, only once for all threads
void setSharedInstance(Class& c, const Object& instance);

template <class T>
Ref<T> sharedInstance() {
  return as<T>(sharedInstance(T::theClass()));
}

// A class implements this if its shared instance can't be created with the plain init().
inline constexpr Open<Object(Class&)> newSharedInstance{"newSharedInstance"};
