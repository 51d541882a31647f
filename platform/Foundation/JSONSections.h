// Reads the top level of a JSON object only. Most of a large file is never needed.
#pragma once
#include "platform/Foundation/NSData.h"

// Checks all of the text. Objects in the top level aren't read: the function gets the place of each, and answers what
// stands for it. Empty when the text is no object or can't be read like this; NSJSONSerialization may know better, or
// tells what is wrong.
Dictionary readJSONSections(const Data& data, const std::function<Object(NSRange)>& objectAt);
