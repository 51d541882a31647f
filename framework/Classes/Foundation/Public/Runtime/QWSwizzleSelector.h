// Replaces an operation of a class by another one at run time.
#pragma once
#include "platform/Runtime/Exchange.h"

// Exchanges the implementations of two operations of a class, so `replacement` can call the original under its own
// name. A superclass that `hooked` was inherited from keeps its implementation.
inline void QWSwizzleSelector(Class& of, Key hooked, Key replacement) { exchangeOperations(of, hooked, replacement); }
