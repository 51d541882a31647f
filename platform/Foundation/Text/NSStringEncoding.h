// Texts as the bytes of an encoding.
#pragma once
#include "platform/Foundation/Files/NSData.h"

enum NSStringEncoding : uint64_t { NSASCIIStringEncoding = 1, NSUTF8StringEncoding = 4 };

// Empty where a character has no place in the encoding. With loss, the nearest one stands for it (e for é), or else a
// question mark.
Data dataUsingEncodingAllowLossyConversion(const String& text, NSStringEncoding encoding, bool lossy);

// The text that these bytes are in a character set, by its IANA name: "iso-8859-1". Empty when they are none, or when
// nobody knows the set.
String textInCharacterSet(const Data& data, Key name);
