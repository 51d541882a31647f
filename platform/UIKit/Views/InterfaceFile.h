// An interface file is a function that creates the views of a screen or a cell. It is registered under a name, by which
// it is loaded.
//
//   static const bool file = registerInterfaceFile("QVDSliderView", [](const Object& owner) { return arrayOf(...);
//   });
#pragma once
#include <functional>

#include "platform/Runtime/Values/NSArray.h"

using InterfaceFile = std::function<Array(const Object& owner)>;  // returns the outermost views, the main one first
bool registerInterfaceFile(const char* name, const InterfaceFile& make);
bool hasInterfaceFile(const String& name);
// Reports an error and returns an empty array if no file has this name.
Array loadInterfaceFile(const String& name, const Object& owner);
