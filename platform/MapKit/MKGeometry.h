// Regions of the earth, in degrees.
#pragma once
#include "platform/CoreLocation/CLLocationCoordinate2D.h"

struct MKCoordinateSpan {
  double latitudeDelta = 0, longitudeDelta = 0;
  friend bool operator==(const MKCoordinateSpan&, const MKCoordinateSpan&) = default;
};
struct MKCoordinateRegion {
  CLLocationCoordinate2D center;
  MKCoordinateSpan span;
  friend bool operator==(const MKCoordinateRegion&, const MKCoordinateRegion&) = default;
};
STRUCTURE(MKCoordinateRegion, "{MKCoordinateRegion={CLLocationCoordinate2D=dd}{MKCoordinateSpan=dd}}")

MKCoordinateRegion MKCoordinateRegionMakeWithDistance(CLLocationCoordinate2D center, double latitudinalMeters,
                                                      double longitudinalMeters);

// Returns false if a value isn't a number, or exceeds 90° of latitude or 180° of longitude in either direction.
bool CLLocationCoordinate2DIsValid(CLLocationCoordinate2D coordinate);
