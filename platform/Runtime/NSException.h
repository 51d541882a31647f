// An exception. `name` identifies the kind of error, and `reason` describes it for people.
#pragma once
#include <exception>
#include <string>

class NSException : public std::exception {
 public:
  NSException(std::string name, std::string reason) : name(std::move(name)), reason(std::move(reason)) {}
  const char* what() const noexcept override { return reason.c_str(); }

  std::string name, reason;
};

inline constexpr char NSGenericException[] = "NSGenericException";
inline constexpr char NSRangeException[] = "NSRangeException";
inline constexpr char NSInvalidArgumentException[] = "NSInvalidArgumentException";
inline constexpr char NSInternalInconsistencyException[] = "NSInternalInconsistencyException";
inline constexpr char NSUndefinedKeyException[] = "NSUndefinedKeyException";
