// Names that differ in capitals alone are the same: those of members, and those of a request's headers.
#pragma once
#include <string>
#include <string_view>

inline std::string inSmallLetters(std::string_view text) {  // A to Z: in every language of the desktop
  std::string result(text);
  for (auto& c : result)
    if (c >= 'A' && c <= 'Z') c = char(c | 32);
  return result;
}
