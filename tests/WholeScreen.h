// For tests that look at a whole screen.
#pragma once
#include <string>

#include "tests/SteppedClock.h"

// Lets time pass until all requests have their answers, pictures are there, and nothing is on its way to its place.
void settle(SteppedClock& clock);

// As the window of the desktop shows it.
void writeScreen(const std::string& pngFile);
