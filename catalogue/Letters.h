// Members' e-mail addresses and the names of HTTP headers are compared in lower case.
#pragma once
#include <string>
#include <string_view>

inline std::string inSmallLetters(std::string_view text) {  // only A to Z, in every locale
  std::string result(text);
  for (auto& c : result)
    if (c >= 'A' && c <= 'Z') c = char(c | 32);
  return result;
}
