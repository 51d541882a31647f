// Prints the call stack on the standard error output when the program crashes, with the innermost function first.
#pragma once

void reportCrashes();  // installs the signal handlers
