// Creates the index that QWTypeAhead reads, from a text file with one entry per line.
#pragma once
#include "framework/Classes/Foundation/Public/TypeAhead/QWTypeAhead.h"

// Writes three files that are named after the source. Existing ones are replaced. If `maximum` isn't 0, each prefix
// finds only that many words, the first ones. A line of more than 1023 bytes is cut there, and all following lines are
// ignored.
void generateTypeAheadWithContentOfFileWithPathWriteToPath(const String& path, const String& folder);
void generateTypeAheadWithContentOfFileWithPathWriteToPathMaximumNumberOfObjectsPerIndex(const String& path,
                                                                                         const String& folder,
                                                                                         uint32_t maximum);
// These functions read a text file (type "txt") from the main bundle.
void generateTypeAheadWithContentOfFileWriteToPath(const String& name, const String& folder);
void generateTypeAheadWithContentOfFileWriteToPathMaximumNumberOfObjectsPerIndex(const String& name,
                                                                                 const String& folder,
                                                                                 uint32_t maximum);
