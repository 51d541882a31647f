// Logs operations that are named like hooks, but after no property. For example, yaerChanged is never called if the
// property is named year.
#pragma once
#include "platform/Runtime/Class.h"

struct MisspeltHookCheck {  // created with Class::cached, so each class is checked only once
  explicit MisspeltHookCheck(const Class& c);
};
