// Reads string tables: "key" = "value"; with comments, as UTF-8 or UTF-16.
#pragma once
#include "platform/Foundation/NSData.h"

Dictionary readStringTable(const Data& data, Ref<NSError>* error);
