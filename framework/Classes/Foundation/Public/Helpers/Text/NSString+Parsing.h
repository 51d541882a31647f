// Takes away what a text should not hold.
#pragma once
#include "platform/Runtime/Values/Values.h"

String stringByDeletingHTMLTags(const String& text);  // and each > that stands after the last tag
String stringByRemovingCharactersInSet(const String& text, const CharacterSet& set);
