// Functions that return values as JSON text: object({{"title", text("Alba")}, {"year", "1960"}})
#pragma once
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace json {

inline std::string text(std::string_view value) {
  std::string result = "\"";
  for (char c : value) {
    if (c == '"' || c == '\\') result += '\\';
    if (c == '\n')
      result += "\\n";
    else
      result += c;
  }
  return result + '"';
}
inline std::string list(const std::vector<std::string>& values) {
  std::string result = "[";
  for (auto& value : values) result += (result.size() > 1 ? "," : "") + value;
  return result + ']';
}
inline std::string object(std::initializer_list<std::pair<std::string_view, std::string>> entries) {
  std::string result = "{";
  for (auto& [key, value] : entries) result += (result.size() > 1 ? "," : "") + text(key) + ':' + value;
  return result + '}';
}

}  // namespace json
