// Digests of strings, and hexadecimal text for data.
#pragma once
#include "platform/Foundation/Files/NSData.h"

Data dataWithSHA1EncodedString(const String& text);  // the digest of the text in UTF-8
Data dataWithMD5EncodedString(const String& text);
String hexadecimalRepresentation(const Data& data);  // such as 00AB0F
