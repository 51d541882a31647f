// Short moving pictures of a film, and what is said in them.
#pragma once
#include <string>

#include "catalogue/Films.h"

// An MP4 of some seconds, with sound. Qualities are 360p, 480p, 720p and trailer.
std::string streamOf(const Film& film, const std::string& quality);
std::string captionsOf(const Film& film, int language);  // as timed text
