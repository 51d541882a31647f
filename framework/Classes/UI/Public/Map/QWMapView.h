// A map that scrolls first and selects then, where the system shows callouts without making room for them (before 7.0).
#pragma once
#include "platform/MapKit/MKMapView.h"

class QWMapView : public MKMapView {
  OBJECT(QWMapView, MKMapView)
  PROPERTY(Object, annotationToSelectAfterScrolling, setAnnotationToSelectAfterScrolling)
  void selectAnnotationAnimated(const Object& annotation, bool animated) override;
};
