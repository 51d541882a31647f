// Short moving pictures of a film, and what is said in them.
#pragma once
#include <string>

#include "catalogue/Films.h"

std::string streamOf(const Film& film, int height);      // an MP4 of a few seconds, without sound
std::string captionsOf(const Film& film, int language);  // as timed text
