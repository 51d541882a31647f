// Marks a location on a map. When it is selected, its callout shows the view of a controller, which a block creates
// each time.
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
  // Without this block, the callout is a standard one.
  PROPERTY(QWCalloutViewControllerCreationBlock, calloutViewControllerCreationBlock,
           setCalloutViewControllerCreationBlock)
  PROPERTY(Weak<QWMapAnnotationController>, annotationController, setAnnotationController)
  ACCESSORS(Ref<UIViewController>, calloutViewController, setCalloutViewController)  // created when it is first needed
  PROPERTY(Ref<QWCalloutView>, calloutView, setCalloutView)                          // null while it is closed
  CGSize calloutViewControllerSize();

  Ref<QWMapCollectionViewController> mapController() const;
  Ref<MKMapView> mapView() const;
  // The centre to which the map must move to show the complete callout.
  CLLocationCoordinate2D coordinateBelowCallout();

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
