// Reads string tables: "key" = "value"; with comments, as UTF-8 or UTF-16.
#pragma once
#include "platform/Foundation/Files/NSData.h"

Dictionary readStringTable(const Data& data, Ref<NSError>* error);
