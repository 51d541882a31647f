// Calculates directions between locations.
#pragma once
#include "platform/CoreLocation/CLLocation.h"

// Returns the direction at the start of the shortest way to the other location, in radians clockwise from north. Due
// north is 2 pi, not 0.
double bearingTowardsLocation(const Ref<CLLocation>& from, const Ref<CLLocation>& to);
