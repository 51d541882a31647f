// Converts data to Base64 and back.
#pragma once
#include "platform/Foundation/Files/NSData.h"

std::string NewBase64Encode(std::string_view bytes,
                            bool separateLines);           // lines have 64 characters and are separated by CR LF
std::string NewBase64Decode(std::string_view characters);  // ignores characters that aren't Base64

Data dataWithBase64EncodedString(const String& text);  // empty if the string isn't ASCII
String base64EncodedString(const Data& data);          // in lines of 64 characters
