/*
 * Computes the initial great-circle bearing on a sphere, after converting degrees to radians.
 */
#include <cmath>
#include <numbers>

#include "framework/Classes/Foundation/Public/Helpers/Looks/QWCGAffineTransform.h"
#include "framework/Classes/Location/CLLocation+Additions.h"

double bearingTowardsLocation(const Ref<CLLocation>& from, const Ref<CLLocation>& to) {
  constexpr double turn = 2 * std::numbers::pi;
  auto latitude = [](auto& place) { return QWUnitConvertDegreesToRadians(place->coordinate().latitude); };
  double a = latitude(from), b = latitude(to);
  double east = QWUnitConvertDegreesToRadians(to->coordinate().longitude - from->coordinate().longitude);
  // atan2 gives -pi to pi. Due west, -pi/2 becomes 3 pi/2. Due east, 5 pi/2 exceeds a turn and
  // drops to pi/2.
  double angle = turn + std::atan2(std::sin(east) * std::cos(b),
                                   std::cos(a) * std::sin(b) - std::sin(a) * std::cos(b) * std::cos(east));
  return angle > turn ? angle - turn : angle;
}
