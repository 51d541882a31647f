// The fields of a request or an answer. Their names differ in more than capitals.
#pragma once
#include "platform/Runtime/Values/Letters.h"
#include "platform/Runtime/Values/NSDictionary.h"

class HeaderFields {
 public:
  const std::string* find(std::string_view name) const;  // null where there is none
  String value(std::string_view name) const;
  void set(std::string_view name, std::string_view value);  // replaces
  void add(std::string_view name, std::string_view value);  // joined to what is there by a comma
  void remove(std::string_view name);
  Dictionary dictionary() const;

  auto begin() const { return fields_.begin(); }
  auto end() const { return fields_.end(); }

 private:
  std::vector<std::pair<std::string, std::string>> fields_;
};

std::string_view trimmed(std::string_view text);
