// Sets or removes an environment variable for the duration of a test, and restores its former value afterwards.
#pragma once
#include <cstdlib>
#include <optional>
#include <string>

class EnvironmentVariable {
 public:
  explicit EnvironmentVariable(const char* name, const std::optional<std::string>& value = {}) : name_(name) {
    if (auto previous = getenv(name)) previous_ = previous;
    set(value);
  }
  ~EnvironmentVariable() { set(previous_); }
  EnvironmentVariable(const EnvironmentVariable&) = delete;

  void set(const std::optional<std::string>& value) { value ? setenv(name_, value->c_str(), 1) : unsetenv(name_); }

 private:
  const char* name_;
  std::optional<std::string> previous_;
};
