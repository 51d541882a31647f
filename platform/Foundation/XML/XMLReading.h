// The way from XML to the library's tree of it. Whoever wrote the text, reading it takes a moment and loads nothing
// else.
#pragma once
#include <memory>

#include "platform/Foundation/NSError.h"

// Empty for a text that isn't well-formed, or that declares entities or attributes. The options are the library's.
std::shared_ptr<struct _xmlDoc> readXML(const std::string& text, Ref<NSError>* error, int options = 0);
