// Marks a place on a map. When it is selected, a callout shows the view of a controller, which a block makes each time.
#pragma once
#include "framework/Classes/UI/Public/Map/QWCalloutView.h"
#include "platform/UIKit/Controllers/UIViewController.h"

class QWAnnotationView;
class QWMapAnnotationController;
class QWMapCollectionViewController;

using QWCalloutViewControllerCreationBlock =
    std::function<Ref<UIViewController>(const Ref<QWMapAnnotationController>&, const Ref<QWAnnotationView>&)>;

class QWAnnotationView : public MKAnnotationView {
  OBJECT(QWAnnotationView, MKAnnotationView)
  // Without it, the callout is the usual one.
  PROPERTY(QWCalloutViewControllerCreationBlock, calloutViewControllerCreationBlock,
           setCalloutViewControllerCreationBlock)
  PROPERTY(Weak<QWMapAnnotationController>, annotationController, setAnnotationController)
  ACCESSORS(Ref<UIViewController>, calloutViewController, setCalloutViewController)  // made when it is asked for
  PROPERTY(Ref<QWCalloutView>, calloutView, setCalloutView)                          // while it is open
  CGSize calloutViewControllerSize();

  Ref<QWMapCollectionViewController> mapController() const;
  Ref<MKMapView> mapView() const;
  CLLocationCoordinate2D coordinateBelowCallout();  // in the middle of the map, it leaves room for the callout

  void setSelectedAnimated(bool selected, bool animated) override;
  Ref<MKCalloutView> newCalloutView() override;
  void didAddSubview(const Ref<UIView>& view) override;

 protected:
  void dealloc() override;

 private:
  void updateCalloutSize();
  void removeCallout();
  Ref<UIViewController> calloutViewController_;
};
