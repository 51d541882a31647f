// Logs names that don't exist, such as a misspelt property in a file, and suggests a similar name.
//
//   reportUnknownName("titel", "is no property of a film", similarPropertyName(film->isa(), "titel"));
#pragma once
#include "platform/Runtime/Class.h"

void reportUnknownName(Key name, const std::string& problem, Key meant);
Key similarClassName(Key name);  // empty if no name is similar
Key similarPropertyName(const Class& c, Key name);

// Returns the class with this name. If there is none, logs an error and returns null.
Class* findClassOrReport(Key name);
