// A callout that shows any view instead of a title.
#pragma once
#include "platform/MapKit/MKCalloutView.h"
#include "platform/MapKit/MKMapView.h"

class QWCalloutView : public MKCalloutView {
  OBJECT(QWCalloutView, MKCalloutView)
  PROPERTY(Ref<UIView>, calloutView, setCalloutView)
  ACCESSORS(CGSize, calloutSize, setCalloutSize)
  PROPERTY(CLLocationCoordinate2D, coordinate, setCoordinate)
  PROPERTY(Weak<MKMapView>, mapView, setMapView)

  String calloutTitle() const override { return {}; }
  void setCalloutTitle(String) override {}
  String calloutSubtitle() const override { return {}; }
  void setCalloutSubtitle(String) override {}
  Ref<UIView> detailView() const override { return calloutView(); }
  CGFloat UICalloutViewMinimumWidth() const override;
  CGSize _preferredContentSize() const override;

  void layoutSubviews() override;
  Ref<UIView> hitTestWithEvent(CGPoint point, const Ref<UIEvent>& event) override;

 private:
  CGSize calloutSize_;
};
