// Gathers several failures in one error.
#pragma once
#include "platform/Foundation/NSError.h"

inline constexpr char QWErrorsKey[] = "QWErrorsKey";  // in the user info: a list that grows, a dictionary a failure
inline constexpr char QWErrorCodeKey[] = "QWErrorCodeKey";        // in each of them: its code
inline constexpr char QWErrorDetailsKey[] = "QWErrorDetailsKey";  // and what is known about it

// Adds a failure to the error, which is made for the first one and keeps that one's code.
Ref<NSError> aggregateError(const Ref<NSError>& error, const String& domain, int64_t code, const Object& details);
