// Computes the digest of a string, and writes data as hexadecimal digits.
#pragma once
#include "platform/Foundation/Files/NSData.h"

Data dataWithSHA1EncodedString(const String& text);  // of the string in UTF-8
Data dataWithMD5EncodedString(const String& text);
String hexadecimalRepresentation(const Data& data);  // such as 00AB0F
