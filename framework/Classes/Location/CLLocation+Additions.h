// Directions between places.
#pragma once
#include "platform/CoreLocation/CLLocation.h"

// The direction in which the way to the other place begins: radians, clockwise; due north is a full turn.
double bearingTowardsLocation(const Ref<CLLocation>& from, const Ref<CLLocation>& to);
