// Searching for bytes.
#pragma once
#include "platform/Foundation/Files/NSData.h"

// Where the pattern stands first, wholly inside the range; NSNotFound for none, and for an empty pattern. It takes time
// in proportion to the range, whatever the pattern.
uint64_t indexOfDataSearchRange(const Data& data, const Data& pattern, NSRange range);
