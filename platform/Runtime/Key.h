// The name of a property or operation, from a literal or a string. Creates no string object.
#pragma once
#include <string>
#include <string_view>

#include "platform/Runtime/Reference.h"

class Key : public std::string_view {
 public:
  Key(const char* name) : std::string_view(name ? std::string_view(name) : std::string_view()) {}
  Key(std::string_view name) : std::string_view(name) {}
  Key(const std::string& name) : std::string_view(name) {}
  Key(const Ref<NSString>& name);  // valid as long as the string; data() is null if there is no string
};
