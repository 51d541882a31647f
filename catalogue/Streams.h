// The films' video streams and captions.
#pragma once
#include <string>

#include "catalogue/Films.h"

// Returns a short MP4 with sound. `quality` is 360p, 480p, 720p or trailer.
std::string streamOf(const Film& film, const std::string& quality);
std::string captionsOf(const Film& film, int language);  // as timed text in XML
