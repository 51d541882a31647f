// Decompresses zlib and gzip data.
#pragma once
#include "platform/Foundation/Files/NSData.h"

// Returns null if the data is damaged or incomplete, or if the result is too long. Returns empty data as it is.
Data inflatedData(const Data& data);
