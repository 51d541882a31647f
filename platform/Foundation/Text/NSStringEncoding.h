// Converts strings to the bytes of an encoding, and back.
#pragma once
#include "platform/Foundation/Files/NSData.h"

enum NSStringEncoding : uint64_t { NSASCIIStringEncoding = 1, NSUTF8StringEncoding = 4 };

// Returns null if the encoding lacks one of the characters. With `lossy`, such a character is replaced by a similar one
// ("e" for "é") or by a question mark.
Data dataUsingEncodingAllowLossyConversion(const String& text, NSStringEncoding encoding, bool lossy);

// Decodes the bytes of a character set, given its IANA name such as "iso-8859-1". Returns null if the bytes are invalid
// or the name is unknown.
String textInCharacterSet(const Data& data, Key name);
