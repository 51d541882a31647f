// Decompresses zlib and gzip data.
#pragma once
#include "platform/Foundation/Files/NSData.h"

Data inflatedData(const Data& data);  // null if the data is damaged or incomplete; empty data is returned as it is
