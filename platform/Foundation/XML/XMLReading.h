// Parses XML with libxml2. This is safe for any text: it doesn't take long, and it loads no other files.
#pragma once
#include <memory>

#include "platform/Foundation/NSError.h"

// Returns null if the text isn't well-formed, or if it declares entities or attributes. `options` are those of libxml2.
std::shared_ptr<struct _xmlDoc> readXML(const std::string& text, Ref<NSError>* error, int options = 0);
