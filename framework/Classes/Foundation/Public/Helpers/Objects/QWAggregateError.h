// Combines several errors into one.
#pragma once
#include "platform/Foundation/NSError.h"

inline constexpr char QWErrorsKey[] =
    "QWErrorsKey";  // key in userInfo: a mutable list with a dictionary for each error
inline constexpr char QWErrorCodeKey[] = "QWErrorCodeKey";        // key in such a dictionary: the error's code
inline constexpr char QWErrorDetailsKey[] = "QWErrorDetailsKey";  // the details of the error

// Adds an error to `error` and returns it. If `error` is null, creates it with the domain and code given here.
Ref<NSError> aggregateError(const Ref<NSError>& error, const String& domain, int64_t code, const Object& details);
