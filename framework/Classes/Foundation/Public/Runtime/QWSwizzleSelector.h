// Exchanges two operations of a class by their names.
#pragma once
#include "platform/Runtime/Exchange.h"

// Afterwards the hooked operation runs the replacement's body on objects of the class, and the replacement's name leads
// to the former body. A superclass that lent the hooked operation keeps it as it was.
inline void QWSwizzleSelector(Class& of, Key hooked, Key replacement) { exchangeOperations(of, hooked, replacement); }
