// A position on the earth, in degrees.
#pragma once
#include "platform/Runtime/Boxing.h"

struct CLLocationCoordinate2D {
  double latitude = 0, longitude = 0;
  friend bool operator==(const CLLocationCoordinate2D&, const CLLocationCoordinate2D&) = default;
};
STRUCTURE(CLLocationCoordinate2D, "{CLLocationCoordinate2D=dd}")
