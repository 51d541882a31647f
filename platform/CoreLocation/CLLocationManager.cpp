#include "platform/CoreLocation/CLLocationManager.h"

#include <cmath>

#include "platform/CoreLocation/GeoClue.h"

IMPLEMENT(CLLocationManager)

static std::vector<CLLocationManager*>& managers() {
  static auto& all = *new std::vector<CLLocationManager*>;
  return all;
}
template <class F>
static void eachManager(F tell) {
  std::vector<Ref<CLLocationManager>> all(managers().begin(), managers().end());
  for (auto& manager : all) tell(*manager);
}

LocationSource& LocationSource::current() {
  if (replacement) return *replacement;
  static auto& desktop = *new GeoClue;
  return desktop;
}
void LocationSource::notifyLocation(const Ref<CLLocation>& place) {
  eachManager([&](CLLocationManager& m) { m.take(place); });
}
void LocationSource::notifyHeading(const Ref<CLHeading>& heading) {
  eachManager([&](CLLocationManager& m) { m.take(heading); });
}
void LocationSource::notifyFailure(const Ref<NSError>& error) {
  eachManager([&](CLLocationManager& m) {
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

// As closely as the one wants that wants it most.
void CLLocationManager::updateLocationSource() {
  std::optional<double> least;
  for (auto m : managers())
    if (m->updatesLocation_) least = std::min(least.value_or(m->distanceFilter_), m->distanceFilter_);
  least ? LocationSource::current().start(std::max(*least, 0.0)) : LocationSource::current().stop();
}
double CLLocationManager::distanceFilter() const { return distanceFilter_; }
void CLLocationManager::setDistanceFilter(double metres) {
  write<0>(distanceFilter_, metres, "distanceFilter");
  if (updatesLocation_) updateLocationSource();
}
void CLLocationManager::startUpdatingLocation() {
  if (!std::exchange(updatesLocation_, true)) awaitsFirstLocation_ = true;
  updateLocationSource();  // what was refused before may be allowed by now
}
void CLLocationManager::stopUpdatingLocation() {
  if (std::exchange(updatesLocation_, false)) updateLocationSource();
}

void CLLocationManager::startUpdatingHeading() {
  if (!std::exchange(updatesHeading_, true)) heading_ = nullptr;
}

void CLLocationManager::take(const Ref<CLLocation>& place) {
  if (!updatesLocation_) return;
  bool isNews =
      std::exchange(awaitsFirstLocation_, false) || location_->distanceFromLocation(place) >= distanceFilter();
  if (!isNews) return;
  auto former = std::exchange(location_, place);
  if (auto listener = delegate()) listener->locationManagerDidUpdateToLocationFromLocation(this, place, former);
}
void CLLocationManager::take(const Ref<CLHeading>& heading) {
  if (!updatesHeading_) return;
  auto turned =
      heading_ ? std::abs(std::remainder(heading->magneticHeading() - heading_->magneticHeading(), 360)) : 360;
  if (turned < headingFilter()) return;
  heading_ = heading;
  if (auto listener = delegate()) listener->locationManagerDidUpdateHeading(this, heading);
}
