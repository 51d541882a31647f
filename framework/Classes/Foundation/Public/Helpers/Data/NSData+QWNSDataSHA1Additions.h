// Digests of texts, and data as hexadecimal digits.
#pragma once
#include "platform/Foundation/Files/NSData.h"

Data dataWithSHA1EncodedString(const String& text);  // of its UTF-8 bytes
Data dataWithMD5EncodedString(const String& text);
String hexadecimalRepresentation(const Data& data);  // 00AB0F
