/*
 * Distributes positions, headings and failures from one shared source to the managers, which enter
 * a global list in init and leave it in dealloc. The source runs with the smallest distance filter
 * of the managers that want locations, so each manager applies its own filter again before it
 * tells its delegate. Starting, stopping or changing the filter of an updating manager adjusts the
 * source.
 */
#include "platform/CoreLocation/CLLocationManager.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "platform/CoreLocation/GeoClue.h"

IMPLEMENT(CLLocationManager)

static std::vector<CLLocationManager*>& managers() {
  // Never destroyed, so that managers released while the process exits can still remove
  // themselves.
  static auto& list = *new std::vector<CLLocationManager*>;
  return list;
}
template <class F>
static void forEachManager(F action) {
  // Delegates may create or release managers during the loop. The copy keeps the iteration valid
  // and its managers alive until the end.
  std::vector<Ref<CLLocationManager>> list(managers().begin(), managers().end());
  for (auto& manager : list) action(*manager);
}

LocationSource& LocationSource::current() {
  if (replacement) return *replacement;
  static auto& desktop = *new GeoClue;
  return desktop;
}
void LocationSource::notifyLocation(const Ref<CLLocation>& location) {
  forEachManager([&](CLLocationManager& m) { m.updateLocation(location); });
}
void LocationSource::notifyHeading(const Ref<CLHeading>& heading) {
  forEachManager([&](CLLocationManager& m) { m.updateHeading(heading); });
}
void LocationSource::notifyFailure(const Ref<NSError>& error) {
  forEachManager([&](CLLocationManager& m) {
    if (auto listener = m.delegate(); listener && m.updatesLocation_)
      listener->locationManagerDidFailWithError(&m, error);
  });
}

void CLLocationManager::init() { managers().push_back(this); }
void CLLocationManager::dealloc() {
  stopUpdatingLocation();
  std::erase(managers(), this);
}
Ref<CLLocation> CLLocationManager::location() const { return location_; }

// Starts the location source with the smallest distance filter of all managers that want updates, or stops it if there
// is none.
void CLLocationManager::startOrStopLocationSource() {
  std::optional<double> smallestFilter;
  for (auto m : managers())
    if (m->updatesLocation_) smallestFilter = std::min(smallestFilter.value_or(m->distanceFilter_), m->distanceFilter_);
  // Filters of 100 and 10 start the source with 10. A negative filter counts as 0.
  smallestFilter ? LocationSource::current().start(std::max(*smallestFilter, 0.0)) : LocationSource::current().stop();
}
double CLLocationManager::distanceFilter() const { return distanceFilter_; }
void CLLocationManager::setDistanceFilter(double metres) {
  write<0>(distanceFilter_, metres, "distanceFilter");
  if (updatesLocation_) startOrStopLocationSource();
}
void CLLocationManager::startUpdatingLocation() {
  // Only a real start lets the next location bypass the filter; a repeated call doesn't.
  if (!std::exchange(updatesLocation_, true)) awaitsFirstLocation_ = true;
  startOrStopLocationSource();  // also if updates have already started, because access that was denied may be allowed
                                // by now
}
void CLLocationManager::stopUpdatingLocation() {
  // The flag is cleared first, so that this manager no longer counts when the smallest filter is
  // determined.
  if (std::exchange(updatesLocation_, false)) startOrStopLocationSource();
}

void CLLocationManager::startUpdatingHeading() {
  // Forgetting the old heading makes sure that the next one is compared with nothing and counts as
  // a full turn.
  if (!std::exchange(updatesHeading_, true)) heading_ = nullptr;
}

void CLLocationManager::updateLocation(const Ref<CLLocation>& location) {
  if (!updatesLocation_) return;
  bool hasMovedEnough =
      std::exchange(awaitsFirstLocation_, false) || location_->distanceFromLocation(location) >= distanceFilter();
  if (!hasMovedEnough) return;
  auto previous = std::exchange(location_, location);
  if (auto listener = delegate()) listener->locationManagerDidUpdateToLocationFromLocation(this, location, previous);
}
void CLLocationManager::updateHeading(const Ref<CLHeading>& heading) {
  if (!updatesHeading_) return;
  auto turned =
      heading_ ? std::abs(std::remainder(heading->magneticHeading() - heading_->magneticHeading(), 360)) : 360;
  if (turned < headingFilter()) return;
  heading_ = heading;
  if (auto listener = delegate()) listener->locationManagerDidUpdateHeading(this, heading);
}
