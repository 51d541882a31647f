// Draws what stands for a film: a landscape, the light of an hour, and something in it. The same film always looks the
// same, at any size.
#pragma once
#include <string>

#include "catalogue/Films.h"

std::string pictureOf(const Film& film, int width, int height);  // as a JPEG
// The same place, a moment later: four bytes for each point.
std::string frameOf(const Film& film, int width, int height, double time);
std::string logoOf(const Partner& partner, int width, int height, bool forDarkBackground);  // as a PNG
