// Converts bytes to Base64 and back.
#pragma once
#include <string>
#include <string_view>

std::string encodeBase64(std::string_view bytes);
std::string decodeBase64(std::string_view text);  // ignores characters that don't belong to Base64
