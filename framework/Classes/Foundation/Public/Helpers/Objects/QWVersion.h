// The versions of the system and the application.
#pragma once
#include "platform/Runtime/Values/NSString.h"

String QWOSVersion();           // such as 8.1.2
String QWApplicationVersion();  // such as 2.1 (45): version and build number
