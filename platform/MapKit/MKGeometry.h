// Parts of the earth, in degrees.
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

// False for what is no number, and for places beyond the poles or the 180th meridian.
bool CLLocationCoordinate2DIsValid(CLLocationCoordinate2D coordinate);
