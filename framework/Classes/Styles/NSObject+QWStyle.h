// Every object remembers the style that it was given last.
#pragma once
#include "platform/Runtime/Values.h"

inline constexpr Attached<MutableDictionary> appliedStyle{"appliedStyle"};  // nothing: it looks for its style anew
