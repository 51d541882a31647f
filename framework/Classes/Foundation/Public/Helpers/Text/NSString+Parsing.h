// Removes parts of a string.
#pragma once
#include "platform/Runtime/Values/Values.h"

// Also removes the remaining > characters, unless a < isn't closed.
String stringByDeletingHTMLTags(const String& text);
String stringByRemovingCharactersInSet(const String& text, const CharacterSet& set);
