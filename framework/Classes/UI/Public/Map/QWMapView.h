// Before version 7.0, the system doesn't scroll the map to make room for a callout. This map does: it scrolls first,
// and selects the annotation afterwards.
#pragma once
#include "platform/MapKit/MKMapView.h"

class QWMapView : public MKMapView {
  OBJECT(QWMapView, MKMapView)
  PROPERTY(Object, annotationToSelectAfterScrolling, setAnnotationToSelectAfterScrolling)
  void selectAnnotationAnimated(const Object& annotation, bool animated) override;
};
