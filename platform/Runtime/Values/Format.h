// Texts from a pattern: %@ writes any object, %s %d %i %u %ld %lu %lld %x %X %c %p %f %g %e what they do in C, with
// widths and precisions; %1$@ names its argument. Arguments carry their own types: a letter can't misread one.
#pragma once
#include <span>

#include "platform/Runtime/Log.h"
#include "platform/Runtime/NSObject.h"

// For the length of a call, so that it need not keep what it points to.
class FormatArgument {
 public:
  template <class T>
  requires std::is_arithmetic_v<T> || std::is_enum_v<T> FormatArgument(T v) {
    if constexpr (std::is_floating_point_v<T>)
      kind_ = Real, real_ = double(v);
    else
      kind_ = Whole, whole_ = int64_t(v);
  }
  template <class T>
  FormatArgument(const Ref<T>& object) : kind_(AnObject), object_(object.root()) {}
  FormatArgument(const char* text) : FormatArgument(std::string_view(text ? text : "(null)")) {}
  FormatArgument(std::string_view text) : kind_(Text), text_(text) {}
  FormatArgument(const std::string& text) : FormatArgument(std::string_view(text)) {}
  template <class T>
  requires(!std::is_same_v<std::remove_cv_t<T>, char>) FormatArgument(T* pointer) : kind_(Pointer), pointer_(pointer) {}
  FormatArgument(std::nullptr_t) : kind_(AnObject), object_(nullptr) {}

  void write(std::string& out, std::string_view flags, char letter) const;

 private:
  enum : uint8_t { Whole, Real, Text, Pointer, AnObject } kind_;
  union {
    int64_t whole_;
    double real_;
    const void* pointer_;
    NSObject* object_;
    std::string_view text_;
  };
};

std::string formatted(std::string_view pattern, std::span<const FormatArgument> arguments);

// An object, not a function: for arguments of the standard library, a function of its own of that name would be called.
inline constexpr auto format = [](Key pattern, const auto&... arguments) -> String {
  const FormatArgument all[] = {arguments..., nullptr};
  return formatted(pattern, std::span(all, sizeof...(arguments)));
};

// Writes a log line.
template <class... A>
void NSLog(Key pattern, const A&... arguments) {
  const FormatArgument all[] = {arguments..., nullptr};
  logLine(formatted(pattern, std::span(all, sizeof...(A))));
}
