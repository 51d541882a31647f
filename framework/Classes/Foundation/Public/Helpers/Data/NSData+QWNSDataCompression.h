// Unpacking zlib and gzip data.
#pragma once
#include "platform/Foundation/Files/NSData.h"

Data inflatedData(const Data& data);  // empty unless it is a whole stream; data without bytes is its own result
