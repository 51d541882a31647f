// Combines several errors into one.
#pragma once
#include "platform/Foundation/NSError.h"

// A key in userInfo. Its value is a mutable list with a dictionary for each error.
inline constexpr char QWErrorsKey[] = "QWErrorsKey";
inline constexpr char QWErrorCodeKey[] = "QWErrorCodeKey";        // key in such a dictionary: the error's code
inline constexpr char QWErrorDetailsKey[] = "QWErrorDetailsKey";  // the details of the error

// Adds a new error to the list in `error`, and returns `error`. If it is null, creates it with the domain and the code.
Ref<NSError> aggregateError(const Ref<NSError>& error, const String& domain, int64_t code, const Object& details);
