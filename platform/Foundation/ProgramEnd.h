// What has to be done before the program ends, however it does:
//
//   static const bool areKept = whenProgramEnds([] { ... });
//
// Other threads may still work then. Nothing that they use is taken down, and static objects are never destroyed.
#pragma once
#include <cstdlib>

inline bool whenProgramEnds(void (*run)()) { return !atexit(run) && !at_quick_exit(run); }
