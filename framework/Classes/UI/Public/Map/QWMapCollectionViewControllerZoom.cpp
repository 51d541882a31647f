// Where the map of a list goes.
#include <algorithm>
#include <cmath>

#include "framework/Classes/UI/Public/Map/QWMapCollectionViewController.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/NSException.h"

// What is no region leaves the map where it is.
void QWMapCollectionViewController::setFittingRegion(const MKCoordinateRegion& region, bool animated) {
  auto map = mapView();
  if (!map) return;
  try {
    map->setRegionAnimated(map->regionThatFits(region), animated);
  } catch (const NSException& refused) {
    logLine("the map can't show a region: " + refused.reason);
  }
}

// ---- to a place

static constexpr CLLocationCoordinate2D none;

CLLocationCoordinate2D QWMapCollectionViewController::centerCoordinate() const { return centerCoordinate_; }
void QWMapCollectionViewController::setCenterCoordinate(CLLocationCoordinate2D coordinate) {
  if (!CLLocationCoordinate2DIsValid(coordinate)) return logLine("the map's centre is no place on the earth");
  write<0>(centerCoordinate_, coordinate, "centerCoordinate");
  if (mapView()) mapView()->setCenterCoordinateAnimated(coordinate, isOnScreen());
}
void QWMapCollectionViewController::panToCenterCoordinateAnimated(CLLocationCoordinate2D coordinate, bool animated) {
  setCenterCoordinate(coordinate);
  if (mapView()) setFittingRegion({coordinate, mapView()->region().span}, animated);
}
void QWMapCollectionViewController::zoomToCenterCoordinateAnimated(CLLocationCoordinate2D coordinate, bool animated) {
  constexpr double near = 500;
  zoomToCenterCoordinateRadiusAnimated(coordinate, near, animated);
}
void QWMapCollectionViewController::zoomToCenterCoordinateRadiusAnimated(CLLocationCoordinate2D coordinate,
                                                                         double meters, bool animated) {
  setCenterCoordinate(coordinate);
  setFittingRegion(MKCoordinateRegionMakeWithDistance(centerCoordinate(), meters, meters), animated);
}

// ---- to annotations

static std::vector<Object> withPlace(const Array& annotations) {
  std::vector<Object> found;
  for (auto& annotation : annotations)
    if (CLLocationCoordinate2DIsValid(coordinateOfAnnotation(annotation))) found.push_back(annotation);
  return found;
}

void QWMapCollectionViewController::zoom(bool animated) {
  if (mapView()) zoomOnAnnotationsWithStrategyAnimated(mapView()->annotations(), zoomStrategy(), animated);
}
void QWMapCollectionViewController::zoomOnAnnotationsWithStrategyAnimated(const Array& annotations,
                                                                          QWMapZoomStrategy strategy, bool animated) {
  auto shown = as<NSMutableArray>(annotations->mutableCopy());
  if (!includeUserLocationWhenZooming() && mapView()) shown->removeObjectIdenticalTo(mapView()->userLocation());
  if (strategy == QWMapZoomStrategyEnclosing) zoomToRegionEnclosingAnnotationsAnimated(shown, animated);
  if (strategy == QWMapZoomStrategySmart) smartZoomWithAnnotationsAnimated(shown, animated);
}

// A tenth more than the box around all of them.
void QWMapCollectionViewController::zoomToRegionEnclosingAnnotationsAnimated(const Array& annotations, bool animated) {
  constexpr double margin = 1.1;
  auto all = withPlace(annotations);
  if (all.empty()) return;
  CLLocationCoordinate2D least{90, 180}, most{-90, -180};
  for (auto& annotation : all) {
    auto [latitude, longitude] = coordinateOfAnnotation(annotation);
    least = {std::min(least.latitude, latitude), std::min(least.longitude, longitude)};
    most = {std::max(most.latitude, latitude), std::max(most.longitude, longitude)};
  }
  double high = most.latitude - least.latitude, wide = most.longitude - least.longitude;
  setFittingRegion({{most.latitude - high / 2, least.longitude + wide / 2}, {high * margin, wide * margin}}, animated);
}
void QWMapCollectionViewController::animatedZoomToRegionEnclosingAnnotations(const Array& annotations) {
  zoomToRegionEnclosingAnnotationsAnimated(annotations, true);
}
void QWMapCollectionViewController::notAnimatedZoomToRegionEnclosingAnnotations(const Array& annotations) {
  zoomToRegionEnclosingAnnotationsAnimated(annotations, false);
}

int compareLocations(const Object& one, const Object& other, const CLLocationCoordinate2D& centre) {
  auto from = make<CLLocation>(centre.latitude, centre.longitude);
  auto distance = [&](const Object& annotation) {
    auto [latitude, longitude] = coordinateOfAnnotation(annotation);
    return make<CLLocation>(latitude, longitude)->distanceFromLocation(from);
  };
  double its = distance(one), others = distance(other);
  return its < others ? -1 : its > others;
}

// To the few that are nearest to the centre.
void QWMapCollectionViewController::smartZoomWithAnnotationsAnimated(const Array& annotations, bool animated) {
  if (!mapView()) return;
  if (centerCoordinate_ == none) centerCoordinate_ = mapView()->userLocation()->coordinate();
  if (centerCoordinate_ == none) return;
  auto centre = centerCoordinate_;
  setNearestAnnotation(nullptr);

  auto all = withPlace(annotations);
  std::stable_sort(all.begin(), all.end(), [&](auto& a, auto& b) { return compareLocations(a, b, centre) < 0; });
  auto near = make<NSMutableArray>();
  for (auto& annotation : all) {
    near->addObject(annotation);
    auto place = coordinateOfAnnotation(annotation);
    bool liesApart = place.latitude != centre.latitude && place.longitude != centre.longitude;
    if (!nearestAnnotation() && liesApart) setNearestAnnotation(annotation);
    if (near->count() >= uint64_t(smartZoomMinimumNumberOfAnnotations())) break;
  }
  if (near->count()) {
    if (annotationToSelect()) near->addObject(annotationToSelect());
    auto then = animated ? "animatedZoomToRegionEnclosingAnnotations:" : "notAnimatedZoomToRegionEnclosingAnnotations:";
    return performSelectorWithObjectAfterDelay(this, then, near, 0);
  }
  constexpr double metersADegree = 111319.5, wide = 0.009;
  setFittingRegion({centre, {smartZoomDefaultRadius() / metersADegree, wide}}, animated);
}
void QWMapCollectionViewController::mapViewDidUpdateUserLocation(Map, const Ref<MKUserLocation>&) {
  if (zoomStrategy() == QWMapZoomStrategySmart && centerCoordinate_ == none)
    smartZoomWithAnnotationsAnimated(annotations(), true);
}
