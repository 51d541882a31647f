// One object of a class that the whole program shares.
#pragma once
#include "platform/Runtime/Runtime.h"

Object sharedInstance(Class& c);  // made when it is first asked for, once for all threads
void setSharedInstance(Class& c, const Object& instance);

template <class T>
Ref<T> sharedInstance() {
  return as<T>(sharedInstance(T::theClass()));
}

// A class that makes its shared object in another way than with the plain init answers this.
inline constexpr Open<Object(Class&)> newSharedInstance{"newSharedInstance"};
