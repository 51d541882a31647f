// Log a name in a file or a call that doesn't exist, and suggest a similar one if there is any.
//
//   reportUnknownName("titel", "is no property of a film", similarPropertyName(film->isa(), "titel"));
#pragma once
#include "platform/Runtime/Class.h"

void reportUnknownName(Key name, const std::string& problem, Key meant);
Key similarClassName(Key name);  // empty if no name is similar
Key similarPropertyName(const Class& c, Key name);

// Returns the class with this name. If there is none, logs this and returns null.
Class* findClassOrReport(Key name);
