// Creates strings from a pattern. %@ writes any object. %s %d %i %u %ld %lu %lld %x %X %c %p %f %g %e work as in C,
// with widths and precisions, but all integers have 64 bits. %1$@ selects an argument by its number. The arguments know
// their types, so a wrong letter can't misinterpret one.
#pragma once
#include <span>

#include "platform/Runtime/Log.h"
#include "platform/Runtime/NSObject.h"

// An argument of `format`. It doesn't copy strings or retain objects, so it must not be kept after the call.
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
  FormatArgument(const Ref<T>& object) : kind_(ObjectArgument), object_(object.root()) {}
  FormatArgument(const char* text) : FormatArgument(std::string_view(text ? text : "(null)")) {}
  FormatArgument(std::string_view text) : kind_(Text), text_(text) {}
  FormatArgument(const std::string& text) : FormatArgument(std::string_view(text)) {}
  template <class T>
  requires(!std::is_same_v<std::remove_cv_t<T>, char>) FormatArgument(T* pointer) : kind_(Pointer), pointer_(pointer) {}
  FormatArgument(std::nullptr_t) : kind_(ObjectArgument), object_(nullptr) {}

  void write(std::string& out, std::string_view flags, char letter) const;

 private:
  enum : uint8_t { Whole, Real, Text, Pointer, ObjectArgument } kind_;
  union {
    int64_t whole_;
    double real_;
    const void* pointer_;
    NSObject* object_;
    std::string_view text_;
  };
};

std::string formatted(std::string_view pattern, std::span<const FormatArgument> arguments);

// `format` is an object and not a function, otherwise the compiler would also consider `std::format` when an argument
// comes from the standard library.
inline constexpr auto format = [](Key pattern, const auto&... arguments) -> String {
  const FormatArgument list[] = {arguments..., nullptr};
  return formatted(pattern, std::span(list, sizeof...(arguments)));
};

template <class... A>
void NSLog(Key pattern, const A&... arguments) {
  const FormatArgument list[] = {arguments..., nullptr};
  logLine(formatted(pattern, std::span(list, sizeof...(A))));
}
