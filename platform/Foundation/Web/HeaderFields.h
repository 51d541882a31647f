// The header fields of an HTTP request or response. Upper and lower case make no difference in their names.
#pragma once
#include "platform/Runtime/Values/ASCIILetters.h"
#include "platform/Runtime/Values/NSDictionary.h"

class HeaderFields {
 public:
  const std::string* find(std::string_view name) const;  // null if there is no such field
  String value(std::string_view name) const;
  void set(std::string_view name, std::string_view value);  // replaces an existing value
  void add(std::string_view name, std::string_view value);  // appended to an existing value after a comma
  void remove(std::string_view name);
  Dictionary dictionary() const;

  auto begin() const { return fields_.begin(); }
  auto end() const { return fields_.end(); }

 private:
  std::vector<std::pair<std::string, std::string>> fields_;
};

std::string_view trimmed(std::string_view text);
