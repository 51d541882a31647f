// Names in files and calls that lead nowhere. The log asks for the one that may be meant, where any is near.
//
//   reportName("titel", "is no property of a film", propertyMeantBy(film->isa(), "titel"));
#pragma once
#include "platform/Runtime/Class.h"

void reportUnknownName(Key name, const std::string& problem, Key meant);
Key similarClassName(Key name);  // without text where none is near
Key similarPropertyName(const Class& c, Key name);

// The class, or a report.
Class* findClassOrReport(Key name);
