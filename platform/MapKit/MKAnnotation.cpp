/*
 * Reads what the map needs from an annotation by key rather than through a base class, so objects
 * of unrelated classes can be annotations. It also supplies the values of the user's own location.
 */
#include "platform/MapKit/MKAnnotation.h"

#include <cmath>

#include "platform/UIKit/Device/SystemWords.h"

IMPLEMENT(MKUserLocation)

static Object valueOf(const Object& annotation, Key key) {
  // The class is asked for the property first, so a null annotation or one without the key yields
  // null.
  return annotation && annotation->isa().property(key) ? annotation->valueForKey(key) : nullptr;
}
CLLocationCoordinate2D coordinateOfAnnotation(const Object& annotation) {
  CLLocationCoordinate2D coordinate;
  bool hasCoordinate = Boxed<CLLocationCoordinate2D>::unbox(valueOf(annotation, "coordinate"), coordinate);
  return hasCoordinate ? coordinate : CLLocationCoordinate2D{std::nan(""), std::nan("")};
}
String textOfAnnotation(const Object& annotation, Key titleOrSubtitle) {
  return as<NSString>(valueOf(annotation, titleOrSubtitle));
}

CLLocationCoordinate2D MKUserLocation::coordinate() const {
  return location_ ? location_->coordinate() : CLLocationCoordinate2D();
}
String MKUserLocation::title() const { return systemWord("Current Location"); }
String MKUserLocation::subtitle() const { return {}; }
