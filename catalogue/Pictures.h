// Draws the pictures of a film: a landscape at a time of day, with a figure in it. A film always looks the same, at any
// size.
#pragma once
#include <string>

#include "catalogue/Films.h"

std::string pictureOf(const Film& film, int width, int height);  // as a JPEG
// Returns a frame of the film's stream, with four bytes per pixel. Clouds, water and figures move with `time`.
std::string frameOf(const Film& film, int width, int height, double time);
std::string logoOf(const Partner& partner, int width, int height, bool forDarkBackground);  // as a PNG
