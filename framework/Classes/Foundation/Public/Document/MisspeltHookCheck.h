// Logs operations whose names look like a property's hook although the class has no such property. For example,
// yaerChanged is never called if the property is named year.
#pragma once
#include "platform/Runtime/Class.h"

struct MisspeltHookCheck {  // created with Class::cached, so each class is checked only once
  explicit MisspeltHookCheck(const Class& c);
};
