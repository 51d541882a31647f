// New identifiers, and shorter or plainer forms of a text.
#pragma once
#include "platform/Runtime/Values/Values.h"

String stringWithNewUUID();  // 3F2504E0-4F89-41D3-9A0C-0305E82C3301

// As long as asked for, the ellipsis included. A text that is short enough stays itself.
String stringByTruncatingToLengthWithEllipsisString(const String& text, uint64_t length, const String& ellipsis);
String stringUsingASCIIEncoding(const String& text);  // é becomes e, and what has no such form a question mark
String stringByTrimmingLeadingAndEndingSpaces(const String& text);  // the leading ones only, line breaks among them
