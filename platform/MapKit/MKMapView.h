// A map with marks on it.
#pragma once
#include "platform/CoreLocation/CLLocationCoordinate2D.h"
#include "platform/Runtime/Values/NSArray.h"
#include "platform/UIKit/Views/UIView.h"

enum MKMapType : int64_t { MKMapTypeStandard, MKMapTypeSatellite, MKMapTypeHybrid };

// What can be marked: any object with a place.
inline constexpr Protocol MKAnnotation{"MKAnnotation", {"coordinate", "title", "subtitle"}};

class MKMapView : public UIView {
  OBJECT(MKMapView, UIView)
  PROPERTY(MKMapType, mapType, setMapType)

  READONLY(Array, annotations)  // each once, in no order that callers may rely on
  void addAnnotation(const Object& annotation) { addAnnotations(arrayOf(annotation)); }
  void addAnnotations(const Array& annotations);
  void removeAnnotation(const Object& annotation) { removeAnnotations(arrayOf(annotation)); }
  void removeAnnotations(const Array& annotations);

 private:
  Array annotations_ = make<NSArray>();
};
