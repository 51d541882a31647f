// For tests that check a complete screen.
#pragma once
#include <string>

#include "tests/SteppedClock.h"

// Advances the time until all requests are answered, all pictures are loaded and no animation is running.
void settle(SteppedClock& clock);

// Writes the screen to a PNG file, as the desktop's window shows it.
void writeScreen(const std::string& pngFile);
