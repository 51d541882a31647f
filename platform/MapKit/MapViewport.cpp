/*
 * Calculates which part of the projected earth a view shows, for setting regions, placing
 * annotations, and moving or zooming the map. A viewport is a plain value: changes produce a new
 * one. movedBy() and interpolatedTo() don't apply any limits, so their callers have to use
 * limitedTo() where the result might leave the earth. showing() and zoomedBy() already do so.
 */
#include "platform/MapKit/MapViewport.h"

#include <algorithm>
#include <cmath>
#include <numbers>

static constexpr double degree = std::numbers::pi / 180;

// ---- regions

bool CLLocationCoordinate2DIsValid(CLLocationCoordinate2D c) {
  return std::abs(c.latitude) <= 90 && std::abs(c.longitude) <= 180;
}
MKCoordinateRegion MKCoordinateRegionMakeWithDistance(CLLocationCoordinate2D center, double latitudinalMeters,
                                                      double longitudinalMeters) {
  constexpr double metersPerDegree = 6371008.8 * degree, nearPole = 0.01;
  // Degrees of longitude get shorter towards the poles: at 60° the cosine is 0.5, so the same
  // distance spans twice as many degrees as at the equator. The lower bound keeps the quotient
  // finite at the poles.
  double shrinkage = std::max(nearPole, std::cos(center.latitude * degree));
  return {center,
          {latitudinalMeters / metersPerDegree, std::min(360.0, longitudinalMeters / metersPerDegree / shrinkage)}};
}

// ---- the projection

CGPoint MapViewport::project(CLLocationCoordinate2D coordinate) {
  constexpr double maxLatitude = 85.05112878;  // the latitude at which the square ends
  double latitude = std::clamp(coordinate.latitude, -maxLatitude, maxLatitude) * degree;
  return {(coordinate.longitude + 180) / 360, 0.5 - std::asinh(std::tan(latitude)) / (2 * std::numbers::pi)};
}
CLLocationCoordinate2D MapViewport::coordinateOf(CGPoint onEarth) {
  // The remainder wraps positions beyond the square's sides. An x of 1.25 becomes -0.25, which is
  // 90° west.
  return {std::atan(std::sinh((0.5 - onEarth.y) * 2 * std::numbers::pi)) / degree,
          std::remainder(onEarth.x - 0.5, 1) * 360};
}

// In this projection, degrees of latitude grow towards the poles. So the two halves of a region differ in height, and
// the larger one determines the zoom.
MapViewport MapViewport::showing(const MKCoordinateRegion& region, CGSize view) {
  auto middle = region.center;
  MapViewport viewport{project(middle), 0};
  auto half = region.span.latitudeDelta / 2;
  double up = viewport.centre.y - project({middle.latitude + half, 0}).y;
  double down = project({middle.latitude - half, 0}).y - viewport.centre.y;
  viewport.width = std::min(view.width / (region.span.longitudeDelta / 360), view.height / 2 / std::max(up, down));
  return viewport.limitedTo(view);
}
MKCoordinateRegion MapViewport::region(CGSize view) const {
  double half = view.height / width / 2;
  auto middle = coordinateOf(centre);
  double up = coordinateOf({0, centre.y - half}).latitude - middle.latitude;
  double down = middle.latitude - coordinateOf({0, centre.y + half}).latitude;
  return {middle, {2 * std::min(up, down), std::min(360.0, view.width / width * 360)}};
}

CGPoint MapViewport::pointInView(CLLocationCoordinate2D coordinate, CGSize view) const {
  auto projected = project(coordinate);
  // The remainder picks the shorter way around the earth. From a centre at 179° west, 179° east is
  // 2° to the left, not 358° to the right.
  return {view.width / 2 + std::remainder(projected.x - centre.x, 1) * width,
          view.height / 2 + (projected.y - centre.y) * width};
}
CGPoint MapViewport::pointOnEarth(CGPoint point, CGSize view) const {
  return {centre.x + (point.x - view.width / 2) / width, centre.y + (point.y - view.height / 2) / width};
}

// ---- moving

MapViewport MapViewport::limitedTo(CGSize view) const {
  constexpr CGFloat nearest = 1 << 28;  // about 15 centimetres per point
  MapViewport viewport{centre, std::clamp(width, std::max(view.width, 1.0), nearest)};
  // Half of the view's height, as a share of the earth. With 480 points and a width of 960 it is
  // 0.25, so the centre stays between 0.25 and 0.75. If the view is taller than the earth, it is
  // 0.5, which fixes the centre at the equator.
  double half = std::min(0.5, view.height / viewport.width / 2);
  viewport.centre.y = std::clamp(centre.y, half, 1 - half);
  // Brings x back into the range from 0 to 1, so that repeated drags around the earth don't let it
  // grow.
  viewport.centre.x -= std::floor(centre.x);
  return viewport;
}
MapViewport MapViewport::movedBy(CGPoint offset) const {
  // The offset is that of the content. Moving it to the right brings the west into view, so the
  // centre's x decreases.
  return {{centre.x - offset.x / width, centre.y - offset.y / width}, width};
}
MapViewport MapViewport::zoomedBy(CGFloat factor, CGPoint around, CGSize view) const {
  // The point under the fingers is taken at the old zoom, and the centre is then chosen so that it
  // lies there again. The final limit may still shift it near the poles.
  auto fixedPoint = pointOnEarth(around, view);
  auto viewport = MapViewport{centre, width * factor}.limitedTo(view);
  viewport.centre = {fixedPoint.x - (around.x - view.width / 2) / viewport.width,
                     fixedPoint.y - (around.y - view.height / 2) / viewport.width};
  return viewport.limitedTo(view);
}

// Moves and zooms at the same time, so that one point of the view stays where it is while everything else grows or
// shrinks around it.
MapViewport MapViewport::interpolatedTo(const MapViewport& other, double part) const {
  if (part >= 1) return other;
  double visibleBefore = 1 / width, visibleAfter = 1 / other.width;
  // The zoom changes by equal factors in equal times. Halfway from a width of 1000 to 4000, the
  // width is 2000.
  double visible = visibleBefore * std::pow(visibleAfter / visibleBefore, part);
  // The centre follows the visible size rather than the time: in that example, it has covered 2/3
  // of its way at half time. With equal widths this would be 0 / 0, so the part itself is used.
  double share = std::abs(visibleAfter / visibleBefore - 1) < 1e-6
                     ? part
                     : (visible - visibleBefore) / (visibleAfter - visibleBefore);
  return {
      {centre.x + std::remainder(other.centre.x - centre.x, 1) * share, centre.y + (other.centre.y - centre.y) * share},
      1 / visible};
}
