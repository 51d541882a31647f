// What can be marked on a map: any object with a place. The title and what stands below it show when it is selected.
#pragma once
#include "platform/CoreLocation/CLLocation.h"
#include "platform/Runtime/Values/Values.h"

inline constexpr Protocol MKAnnotation{"MKAnnotation", {"coordinate", "title", "subtitle"}};

// That of an object without one lies nowhere: it is no number.
CLLocationCoordinate2D coordinateOfAnnotation(const Object& annotation);
String textOfAnnotation(const Object& annotation, Key titleOrSubtitle);

// Where the viewer is.
class MKUserLocation : public NSObject {
  OBJECT(MKUserLocation, NSObject)
  CONFORMS(MKAnnotation)
  PROPERTY(Ref<CLLocation>, location, setLocation)  // nothing until it is known
  READONLY(CLLocationCoordinate2D, coordinate)      // 0, 0 until then
  READONLY(String, title)
  READONLY(String, subtitle)
};
