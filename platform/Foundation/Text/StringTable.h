// Reads string tables, which consist of pairs such as "key" = "value"; and may contain comments. The encoding is UTF-8
// or UTF-16.
#pragma once
#include "platform/Foundation/Files/NSData.h"

Dictionary readStringTable(const Data& data, Ref<NSError>* error);
