#pragma once
#include "platform/Foundation/Files/NSData.h"

// Returns the index of the first occurrence of the pattern that lies completely in the range, or NSNotFound. An empty
// pattern is never found. The time is proportional to the lengths of the range and the pattern, even for repetitive
// patterns.
uint64_t indexOfDataSearchRange(const Data& data, const Data& pattern, NSRange range);
