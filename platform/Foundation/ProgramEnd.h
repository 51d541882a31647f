// Runs a function when the program ends through `exit` or `quick_exit`:
//
//   static const bool isRegistered = whenProgramEnds([] { ... });
//
// Other threads may still be running then, so the function must not destroy anything that they use. For the same
// reason, most static objects are created with `new` and never destroyed.
#pragma once
#include <cstdlib>

inline bool whenProgramEnds(void (*run)()) { return !atexit(run) && !at_quick_exit(run); }
