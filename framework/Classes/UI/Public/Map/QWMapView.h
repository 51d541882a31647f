// A map that makes room for the callout of a QWAnnotationView: before version 7.0 of the system, it scrolls first and
// selects the annotation afterwards. On later versions, the annotation view scrolls the map when it is selected.
#pragma once
#include "platform/MapKit/MKMapView.h"

class QWMapView : public MKMapView {
  OBJECT(QWMapView, MKMapView)
  PROPERTY(Object, annotationToSelectAfterScrolling, setAnnotationToSelectAfterScrolling)
  void selectAnnotationAnimated(const Object& annotation, bool animated) override;
};
