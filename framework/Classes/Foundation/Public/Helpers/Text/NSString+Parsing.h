// Remove parts of a string.
#pragma once
#include "platform/Runtime/Values/Values.h"

String stringByDeletingHTMLTags(const String& text);  // also removes every remaining >
String stringByRemovingCharactersInSet(const String& text, const CharacterSet& set);
