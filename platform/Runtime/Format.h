// Texts from a pattern: %@ writes any object, %s %d %i %u %ld %lu %lld %x %X %c %p %f %g %e what they do in C, with
// widths and precisions; %1$@ names its argument. Arguments carry their own types: a letter can't misread one.
#pragma once
#include <span>
#include <variant>

#include "platform/Runtime/Log.h"
#include "platform/Runtime/NSObject.h"

class FormatArgument {
 public:
  template <class T>
  requires std::is_arithmetic_v<T> || std::is_enum_v<T> FormatArgument(T v) {
    if constexpr (std::is_floating_point_v<T>)
      value_ = double(v);
    else
      value_ = int64_t(v);
  }
  template <class T>
  FormatArgument(const Ref<T>& object) : value_(Object::known(object.root())) {}
  FormatArgument(const char* text) : value_(std::string_view(text ? text : "(null)")) {}
  FormatArgument(std::string_view text) : value_(text) {}
  FormatArgument(const std::string& text) : value_(std::string_view(text)) {}
  template <class T>
  requires(!std::is_same_v<std::remove_cv_t<T>, char>) FormatArgument(T* pointer)
      : value_(static_cast<const void*>(pointer)) {}
  FormatArgument(std::nullptr_t) : value_(Object()) {}

  void write(std::string& out, std::string_view flags, char letter) const;

 private:
  std::variant<int64_t, double, std::string_view, const void*, Object> value_;
};

std::string formatted(std::string_view pattern, std::span<const FormatArgument> arguments);

template <class... A>
String format(Key pattern, const A&... arguments) {
  const FormatArgument all[] = {arguments..., nullptr};
  return formatted(pattern, std::span(all, sizeof...(A)));
}

// Writes a log line.
template <class... A>
void NSLog(Key pattern, const A&... arguments) {
  const FormatArgument all[] = {arguments..., nullptr};
  logLine(formatted(pattern, std::span(all, sizeof...(A))));
}
