// Extracts the visible text from HTML.
#pragma once
#include "platform/Runtime/Values/NSString.h"

// Returns the text as a browser would show it, with each paragraph or list item on its own line:
// "l&rsquo;hiver<br>1954" becomes "l’hiver" and "1954". A string without tags or character references is returned
// unchanged, such as "2 < 3 & 4".
String textOfPage(const String& page);
