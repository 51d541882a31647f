// Converts ASCII letters between upper and lower case, for names, addresses and formats. Unlike the functions of C,
// these don't depend on the user's language.
#pragma once
#include <algorithm>
#include <string_view>

constexpr char lowercaseAscii(char c) { return c >= 'A' && c <= 'Z' ? char(c | 32) : c; }
constexpr char uppercaseAscii(char c) { return c >= 'a' && c <= 'z' ? char(c & ~32) : c; }

constexpr bool equalIgnoringCase(std::string_view a, std::string_view b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                    [](char x, char y) { return lowercaseAscii(x) == lowercaseAscii(y); });
}
