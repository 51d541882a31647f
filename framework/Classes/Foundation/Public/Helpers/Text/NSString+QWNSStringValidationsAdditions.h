// Checks whether a whole string has a certain format.
#pragma once
#include "platform/Runtime/Values/Values.h"

bool isValidFormat(const String& text, const String& regularExpression);
bool isValidEmail(const String& text);
