/*
 * Places coordinates on a square earth, and that square in a view, using a centre and a scale.
 * project() and coordinateOf() convert between degrees and the square, and the other conversions
 * build on them. Moving and zooming return new values and leave the old ones unchanged. Most of
 * this divides by `width`, which is 0 by default, so a place should first come from showing() or
 * limitedTo().
 */
#include "platform/MapKit/MapPlace.h"

#include <algorithm>
#include <cmath>
#include <numbers>

static constexpr double degree = std::numbers::pi / 180;

// ---- regions

bool CLLocationCoordinate2DIsValid(CLLocationCoordinate2D c) {
  // The limits themselves are valid. NaN isn't, since comparisons with it are false.
  return std::abs(c.latitude) <= 90 && std::abs(c.longitude) <= 180;
}
MKCoordinateRegion MKCoordinateRegionMakeWithDistance(CLLocationCoordinate2D center, double latitudinalMeters,
                                                      double longitudinalMeters) {
  constexpr double metersADegree = 6371008.8 * degree, nearPole = 0.01;
  double shrinks = std::max(nearPole, std::cos(center.latitude * degree));
  return {center, {latitudinalMeters / metersADegree, std::min(360.0, longitudinalMeters / metersADegree / shrinks)}};
}

// ---- the projection

CGPoint MapPlace::project(CLLocationCoordinate2D coordinate) {
  // Towards the poles the projection grows without bound. Latitudes beyond this one are moved to
  // the edge of the square.
  constexpr double end = 85.05112878;  // where the square ends
  double latitude = std::clamp(coordinate.latitude, -end, end) * degree;
  return {(coordinate.longitude + 180) / 360, 0.5 - std::asinh(std::tan(latitude)) / (2 * std::numbers::pi)};
}
CLLocationCoordinate2D MapPlace::coordinateOf(CGPoint onEarth) {
  return {std::atan(std::sinh((0.5 - onEarth.y) * 2 * std::numbers::pi)) / degree,
          std::remainder(onEarth.x - 0.5, 1) * 360};
}

// Degrees of latitude grow towards the poles, so that side of a region needs more room.
MapPlace MapPlace::showing(const MKCoordinateRegion& region, CGSize view) {
  auto middle = region.center;
  MapPlace place{project(middle), 0};
  auto half = region.span.latitudeDelta / 2;
  double up = place.centre.y - project({middle.latitude + half, 0}).y;
  double down = project({middle.latitude - half, 0}).y - place.centre.y;
  // Each side of the region asks for a width, and the smaller one fits both. 90° of longitude in
  // 320 points ask for 320 / 0.25 = 1280. A span of 0 asks for an infinite width, which
  // limitedTo() cuts down.
  place.width = std::min(view.width / (region.span.longitudeDelta / 360), view.height / 2 / std::max(up, down));
  return place.limitedTo(view);
}
MKCoordinateRegion MapPlace::region(CGSize view) const {
  double half = view.height / width / 2;
  auto middle = coordinateOf(centre);
  double up = coordinateOf({0, centre.y - half}).latitude - middle.latitude;
  double down = middle.latitude - coordinateOf({0, centre.y + half}).latitude;
  // Doubling the smaller half gives a region whose taller side just fills half of the view, which
  // is what showing() measures.
  return {middle, {2 * std::min(up, down), std::min(360.0, view.width / width * 360)}};
}

CGPoint MapPlace::pointInView(CLLocationCoordinate2D coordinate, CGSize view) const {
  auto place = project(coordinate);
  return {view.width / 2 + std::remainder(place.x - centre.x, 1) * width,
          view.height / 2 + (place.y - centre.y) * width};
}
CGPoint MapPlace::pointOnEarth(CGPoint point, CGSize view) const {
  return {centre.x + (point.x - view.width / 2) / width, centre.y + (point.y - view.height / 2) / width};
}

// ---- moving

MapPlace MapPlace::limitedTo(CGSize view) const {
  constexpr CGFloat nearest = 1 << 28;  // some 15 centimetres a point
  // The earth is at least as wide as the view, so it doesn't repeat within it. The minimum of 1
  // prevents divisions by zero for an empty view.
  MapPlace place{centre, std::clamp(width, std::max(view.width, 1.0), nearest)};
  double half = std::min(0.5, view.height / place.width / 2);
  place.centre.y = std::clamp(centre.y, half, 1 - half);
  place.centre.x -= std::floor(centre.x);
  return place;
}
MapPlace MapPlace::movedBy(CGPoint way) const { return {{centre.x - way.x / width, centre.y - way.y / width}, width}; }
MapPlace MapPlace::zoomedBy(CGFloat factor, CGPoint around, CGSize view) const {
  auto stays = pointOnEarth(around, view);
  // The width is limited before the centre is calculated from it. Otherwise, pinching further at
  // the nearest zoom would push the map sideways.
  auto place = MapPlace{centre, width * factor}.limitedTo(view);
  place.centre = {stays.x - (around.x - view.width / 2) / place.width,
                  stays.y - (around.y - view.height / 2) / place.width};
  return place.limitedTo(view);
}

// One place of the view stays where it is while the rest grows or shrinks around it.
MapPlace MapPlace::interpolatedTo(const MapPlace& other, double part) const {
  // The end is returned as it is, free of rounding errors.
  if (part >= 1) return other;
  double sees = 1 / width, willSee = 1 / other.width;
  double now = sees * std::pow(willSee / sees, part);
  double covered = std::abs(willSee / sees - 1) < 1e-6 ? part : (now - sees) / (willSee - sees);
  return {{centre.x + std::remainder(other.centre.x - centre.x, 1) * covered,
           centre.y + (other.centre.y - centre.y) * covered},
          1 / now};
}
