/*
 * Computes the distance between two positions with the haversine formula, which takes the earth as
 * a sphere, and describes a location as text. A location is stamped with the time of its creation.
 */
#include "platform/CoreLocation/CLLocation.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/Runtime/Values/Format.h"

IMPLEMENT(CLLocation)
IMPLEMENT(CLHeading)

void CLLocation::init(double latitude, double longitude) {
  coordinate_ = {latitude, longitude};
  timestamp_ = NSDate::date();
}
double CLLocation::distanceFromLocation(const Ref<CLLocation>& other) const {
  constexpr double radius = 6371008.8, degree = std::numbers::pi / 180;
  auto to = other->coordinate_;
  auto half = [](double difference) { return std::pow(std::sin(difference * degree / 2), 2); };
  double a = half(to.latitude - coordinate_.latitude) + std::cos(coordinate_.latitude * degree) *
                                                            std::cos(to.latitude * degree) *
                                                            half(to.longitude - coordinate_.longitude);
  // Rounding may lift the root above 1 for opposite points, where asin would return NaN. One
  // degree of latitude gives about 111195 metres.
  return 2 * radius * std::asin(std::min(1.0, std::sqrt(a)));
}
String CLLocation::description() const {
  return format("<%f,%f> @ %@", coordinate_.latitude, coordinate_.longitude, timestamp_);
}
