// An annotation marks a location on a map. Any object with a coordinate can be one. Its title and subtitle are shown
// while it is selected.
#pragma once
#include "platform/CoreLocation/CLLocation.h"
#include "platform/Runtime/Values/Values.h"

inline constexpr Protocol MKAnnotation{"MKAnnotation", {"coordinate", "title", "subtitle"}};

// Both values are NaN if the object has no coordinate.
CLLocationCoordinate2D coordinateOfAnnotation(const Object& annotation);
String textOfAnnotation(const Object& annotation, Key titleOrSubtitle);

// The annotation for the user's own location.
class MKUserLocation : public NSObject {
  OBJECT(MKUserLocation, NSObject)
  CONFORMS(MKAnnotation)
  PROPERTY(Ref<CLLocation>, location, setLocation)  // null until the location is known
  READONLY(CLLocationCoordinate2D, coordinate)      // 0, 0 until the location is known
  READONLY(String, title)
  READONLY(String, subtitle)
};
