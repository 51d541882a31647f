// Creates identifiers, and shorter or simpler forms of a string.
#pragma once
#include "platform/Runtime/Values/Values.h"

String stringWithNewUUID();  // 3F2504E0-4F89-41D3-9A0C-0305E82C3301

// The result has at most `length` characters, including the ellipsis. A string that is short enough is returned
// unchanged.
String stringByTruncatingToLengthWithEllipsisString(const String& text, uint64_t length, const String& ellipsis);
String stringUsingASCIIEncoding(const String& text);  // é becomes e; characters without an ASCII form become ?
String stringByTrimmingLeadingAndEndingSpaces(const String& text);  // only removes leading white space
