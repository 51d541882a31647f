// Texts that are written for web pages.
#pragma once
#include "platform/Runtime/Values/NSString.h"

// What a page shows of it, with each paragraph, point and the like on a line of its own: "l&rsquo;hiver<br>1954". One
// that has neither tags nor references to characters stays as it is, also with other marks of theirs: "2 < 3 & 4".
String textOfPage(const String& page);
