// The versions that the program shows and decides by.
#pragma once
#include "platform/Runtime/Values/NSString.h"

String QWOSVersion();           // 8.1.2: compared as a number
String QWApplicationVersion();  // 2.1 (45): the version and the build
