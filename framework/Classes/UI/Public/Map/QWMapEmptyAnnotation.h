// An annotation that only has a title, a subtitle and a coordinate.
#pragma once
#include "platform/MapKit/MKAnnotation.h"

class QWMapEmptyAnnotation : public NSObject {
  OBJECT(QWMapEmptyAnnotation, NSObject)
  CONFORMS(MKAnnotation)
  PROPERTY(String, title, setTitle, Copy)
  PROPERTY(String, subtitle, setSubtitle, Copy)
  PROPERTY(CLLocationCoordinate2D, coordinate, setCoordinate)
};
