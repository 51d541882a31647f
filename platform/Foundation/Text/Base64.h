// Bytes as plain letters.
#pragma once
#include <string>
#include <string_view>

std::string encodeBase64(std::string_view bytes);
std::string decodeBase64(std::string_view text);  // whatever is no Base64 letter is skipped
