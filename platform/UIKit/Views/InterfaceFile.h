// Interface files: functions that make the views of a screen or a cell, found by the file's name.
//
//   static const bool file = interfaceFile("QVDSliderView", [](const Object& owner) { return arrayOf(...); });
#pragma once
#include <functional>

#include "platform/Runtime/Values/NSArray.h"

using InterfaceFile = std::function<Array(const Object& owner)>;  // the views that lie in no other, the main one first
bool registerInterfaceFile(const char* name, const InterfaceFile& make);
bool hasInterfaceFile(const String& name);
Array loadInterfaceFile(const String& name, const Object& owner);  // empty, with a report, where there is none
