// Makes the index that QWTypeAhead reads, from a text with one entry a line.
#pragma once
#include "framework/Classes/Foundation/Public/TypeAhead/QWTypeAhead.h"

// The three files are named after the source and replace those of an earlier run. A prefix keeps the first words alone
// when a maximum is given. Reading ends with a line of more than 1023 bytes, which is cut there.
void generateTypeAheadWithContentOfFileWithPathWriteToPath(const String& path, const String& folder);
void generateTypeAheadWithContentOfFileWithPathWriteToPathMaximumNumberOfObjectsPerIndex(const String& path,
                                                                                         const String& folder,
                                                                                         uint32_t maximum);
// The same for a text (of type "txt") in the main bundle.
void generateTypeAheadWithContentOfFileWriteToPath(const String& name, const String& folder);
void generateTypeAheadWithContentOfFileWriteToPathMaximumNumberOfObjectsPerIndex(const String& name,
                                                                                 const String& folder,
                                                                                 uint32_t maximum);
