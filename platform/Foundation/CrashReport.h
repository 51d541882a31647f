// Tells on the error output where the program was when it crashed: the functions under way, the innermost first.
#pragma once

void reportCrashes();  // from now on
