// Data as Base64 text and back.
#pragma once
#include "platform/Foundation/Files/NSData.h"

std::string NewBase64Encode(std::string_view bytes, bool separateLines);  // lines of 64 letters, parted by CR LF
std::string NewBase64Decode(std::string_view characters);                 // whatever is no Base64 letter is skipped

Data dataWithBase64EncodedString(const String& text);  // no bytes for a text with other than ASCII characters
String base64EncodedString(const Data& data);          // in separate lines
