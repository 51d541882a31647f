// Finds operations that are named like hooks, but after no property: yaerChanged is never called.
#pragma once
#include "platform/Runtime/Class.h"

struct MisspeltHooks {  // c.finding<MisspeltHooks>(c) reports them, once for each class
  explicit MisspeltHooks(const Class& c);
};
