// The part of QWMapCollectionViewController that moves and zooms the map.
#include <algorithm>
#include <cmath>

#include "framework/Classes/UI/Public/Map/QWMapCollectionViewController.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/NSException.h"

// Shows a region. If the region is invalid, the map doesn't move.
void QWMapCollectionViewController::showRegion(const MKCoordinateRegion& region, bool animated) {
  auto map = mapView();
  if (!map) return;
  try {
    map->setRegionAnimated(map->regionThatFits(region), animated);
  } catch (const NSException& error) {
    logLine("the map can't show a region: " + error.reason);
  }
}

// ---- to a location

static constexpr CLLocationCoordinate2D noCoordinate;

CLLocationCoordinate2D QWMapCollectionViewController::centerCoordinate() const { return centerCoordinate_; }
// An invalid coordinate is only logged, and the stored centre stays as it is. Without a map view,
// a valid one is still stored, and smartZoomWithAnnotationsAnimated measures distances from it
// later.
void QWMapCollectionViewController::setCenterCoordinate(CLLocationCoordinate2D coordinate) {
  if (!CLLocationCoordinate2DIsValid(coordinate)) return logLine("the map's centre must be a valid coordinate");
  write<0>(centerCoordinate_, coordinate, "centerCoordinate");
  if (mapView()) mapView()->setCenterCoordinateAnimated(coordinate, isOnScreen());
}
void QWMapCollectionViewController::panToCenterCoordinateAnimated(CLLocationCoordinate2D coordinate, bool animated) {
  setCenterCoordinate(coordinate);
  // Passing the map's current span along with the new centre keeps the zoom level.
  if (mapView()) showRegion({coordinate, mapView()->region().span}, animated);
}
void QWMapCollectionViewController::zoomToCenterCoordinateAnimated(CLLocationCoordinate2D coordinate, bool animated) {
  constexpr double defaultRadius = 500;
  zoomToCenterCoordinateRadiusAnimated(coordinate, defaultRadius, animated);
}
void QWMapCollectionViewController::zoomToCenterCoordinateRadiusAnimated(CLLocationCoordinate2D coordinate,
                                                                         double meters, bool animated) {
  setCenterCoordinate(coordinate);
  // The distance is the whole height and width of the region, so 500 reaches 250 metres to each
  // side of the centre. The centre is read back from the field: after an invalid coordinate, the
  // map zooms around the previous one.
  showRegion(MKCoordinateRegionMakeWithDistance(centerCoordinate(), meters, meters), animated);
}

// ---- to annotations

static std::vector<Object> withValidCoordinate(const Array& annotations) {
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
  // Works on a copy, so that removing the user's location doesn't change the caller's array.
  auto annotationsToShow = as<NSMutableArray>(annotations->mutableCopy());
  if (!includeUserLocationWhenZooming() && mapView())
    annotationsToShow->removeObjectIdenticalTo(mapView()->userLocation());
  if (strategy == QWMapZoomStrategyEnclosing) zoomToRegionEnclosingAnnotationsAnimated(annotationsToShow, animated);
  if (strategy == QWMapZoomStrategySmart) smartZoomWithAnnotationsAnimated(annotationsToShow, animated);
}

// The region is a tenth larger than the box around all annotations.
void QWMapCollectionViewController::zoomToRegionEnclosingAnnotationsAnimated(const Array& annotations, bool animated) {
  constexpr double margin = 1.1;
  auto validAnnotations = withValidCoordinate(annotations);
  if (validAnnotations.empty()) return;
  // The corners start at the opposite extremes, so that the first annotation replaces both.
  CLLocationCoordinate2D minimum{90, 180}, maximum{-90, -180};
  for (auto& annotation : validAnnotations) {
    auto [latitude, longitude] = coordinateOfAnnotation(annotation);
    minimum = {std::min(minimum.latitude, latitude), std::min(minimum.longitude, longitude)};
    maximum = {std::max(maximum.latitude, latitude), std::max(maximum.longitude, longitude)};
  }
  double height = maximum.latitude - minimum.latitude, width = maximum.longitude - minimum.longitude;
  // Latitudes 48 and 50 with longitudes 2 and 6 give a height of 2 and a width of 4: the centre is
  // 49, 4 and the span is 2.2 by 4.4 degrees.
  showRegion({{maximum.latitude - height / 2, minimum.longitude + width / 2}, {height * margin, width * margin}},
             animated);
}
// This method and the next one fix the animation because the delayed call passes a single
// argument, the annotations. smartZoomWithAnnotationsAnimated refers to both by string, so
// renaming one means changing that string too.
void QWMapCollectionViewController::animatedZoomToRegionEnclosingAnnotations(const Array& annotations) {
  zoomToRegionEnclosingAnnotationsAnimated(annotations, true);
}
void QWMapCollectionViewController::notAnimatedZoomToRegionEnclosingAnnotations(const Array& annotations) {
  zoomToRegionEnclosingAnnotationsAnimated(annotations, false);
}

// Returns -1 if `one` is nearer to the centre, 0 if both are equally far and 1 if `other` is
// nearer: distances of 100 and 250 metres give -1.
int compareLocations(const Object& one, const Object& other, const CLLocationCoordinate2D& centre) {
  auto from = make<CLLocation>(centre.latitude, centre.longitude);
  auto distance = [&](const Object& annotation) {
    auto [latitude, longitude] = coordinateOfAnnotation(annotation);
    return make<CLLocation>(latitude, longitude)->distanceFromLocation(from);
  };
  double distanceOfOne = distance(one), distanceOfOther = distance(other);
  return distanceOfOne < distanceOfOther ? -1 : distanceOfOne > distanceOfOther;
}

// Zooms to the annotations nearest to the centre, at most `smartZoomMinimumNumberOfAnnotations`, and to the one that is
// about to be selected.
void QWMapCollectionViewController::smartZoomWithAnnotationsAnimated(const Array& annotations, bool animated) {
  if (!mapView()) return;
  // Without a centre, the user's location takes its place. Writing the field directly doesn't move
  // the map, as the setter would.
  if (centerCoordinate_ == noCoordinate) centerCoordinate_ = mapView()->userLocation()->coordinate();
  if (centerCoordinate_ == noCoordinate) return;
  auto centre = centerCoordinate_;
  // Cleared first, because the loop only sets it while it is null and would otherwise keep the
  // previous result.
  setNearestAnnotation(nullptr);

  auto validAnnotations = withValidCoordinate(annotations);
  std::stable_sort(validAnnotations.begin(), validAnnotations.end(),
                   [&](auto& a, auto& b) { return compareLocations(a, b, centre) < 0; });
  auto nearest = make<NSMutableArray>();
  for (auto& annotation : validAnnotations) {
    nearest->addObject(annotation);
    auto coordinate = coordinateOfAnnotation(annotation);
    bool isElsewhere = coordinate.latitude != centre.latitude && coordinate.longitude != centre.longitude;
    if (!nearestAnnotation() && isElsewhere) setNearestAnnotation(annotation);
    // Checked after adding, so a limit of 0 still gives one annotation. With a limit of 5 and 8
    // valid annotations, the 5 nearest remain. A negative limit becomes a huge unsigned number and
    // lets all of them through.
    if (nearest->count() >= uint64_t(smartZoomMinimumNumberOfAnnotations())) break;
  }
  if (nearest->count()) {
    if (annotationToSelect()) nearest->addObject(annotationToSelect());
    auto selector =
        animated ? "animatedZoomToRegionEnclosingAnnotations:" : "notAnimatedZoomToRegionEnclosingAnnotations:";
    // A delay of 0 still waits for the run loop, so the map zooms after this method has returned.
    return performSelectorWithObjectAfterDelay(this, selector, nearest, 0);
  }
  constexpr double metersPerDegree = 111319.5, width = 0.009;
  // Reached only if no annotation has a valid coordinate. A radius of 1000 metres gives a height
  // of about 0.009 degrees, while the width is fixed.
  showRegion({centre, {smartZoomDefaultRadius() / metersPerDegree, width}}, animated);
}
void QWMapCollectionViewController::mapViewDidUpdateUserLocation(Map, const Ref<MKUserLocation>&) {
  // Once the user's location has become the centre, this condition is false, so later updates
  // don't zoom again while a centre is set.
  if (zoomStrategy() == QWMapZoomStrategySmart && centerCoordinate_ == noCoordinate)
    smartZoomWithAnnotationsAnimated(annotations(), true);
}
