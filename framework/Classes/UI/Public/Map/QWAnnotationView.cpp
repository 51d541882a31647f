#include "framework/Classes/UI/Public/Map/QWAnnotationView.h"

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"
#include "framework/Classes/UI/Public/Map/QWMapAnnotationController.h"
#include "framework/Classes/UI/Public/Map/QWMapCollectionViewController.h"
#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

IMPLEMENT(QWAnnotationView)

void QWAnnotationView::dealloc() {
  clearBindingsContext(this);
  super::dealloc();
}

Ref<QWMapCollectionViewController> QWAnnotationView::mapController() const {
  auto controller = annotationController();
  return controller ? as<QWMapCollectionViewController>(controller->containerController()) : nullptr;
}
Ref<MKMapView> QWAnnotationView::mapView() const {
  auto list = mapController();
  return list && list->mapView() ? list->mapView() : map();
}

// ---- the controller whose view the callout shows

void QWAnnotationView::setCalloutViewController(Ref<UIViewController> controller) {
  write<0>(calloutViewController_, controller, "calloutViewController");
}
Ref<UIViewController> QWAnnotationView::calloutViewController() const {
  if (calloutViewController_ || !calloutViewControllerCreationBlock()) return calloutViewController_;
  auto self = const_cast<QWAnnotationView*>(this);
  auto controller = calloutViewControllerCreationBlock()(annotationController(), self);
  if (!controller) return {};
  self->calloutViewController_ = controller;
  controller->view()->setAutoresizingMask(UIViewAutoresizingNone);
  self->updateCalloutSize();
  {
    QWBindingsContext context(self);
    bindWithBlock(controller, "contentSizeForViewInPopover", [self](auto&) { self->updateCalloutSize(); });
  }
  controller->beginAppearanceTransitionAnimated(true, true);
  self->updateCalloutSize();
  return controller;
}
CGSize QWAnnotationView::calloutViewControllerSize() {
  auto controller = calloutViewController();
  auto navigation = as<UINavigationController>(controller);
  if (navigation && navigation->topViewController()) controller = navigation->topViewController();
  return controller ? controller->contentSizeForViewInPopover() : CGSize();
}
void QWAnnotationView::updateCalloutSize() {
  auto size = calloutViewControllerSize();
  auto content = calloutViewController_->view();
  setWidth(*content, size.width);
  setHeight(*content, size.height);
  content->layoutSubviews();
  if (auto callout = calloutView()) callout->setCalloutSize(size);
}

// ---- selection

CLLocationCoordinate2D QWAnnotationView::coordinateBelowCallout() {
  auto map = mapView();
  auto point = map->convertCoordinateToPointToView(coordinateOfAnnotation(annotation()), map);
  point.y -= calloutViewControllerSize().height / 2;
  return map->convertPointToCoordinateFromView(point, map);
}
void QWAnnotationView::setSelectedAnimated(bool selected, bool animated) {
  KeepAlive alive(this);
  super::setSelectedAnimated(selected, animated);
  if (!calloutViewControllerCreationBlock()) return;
  if (!selected) return removeCallout();
  auto map = mapView();
  if (!map || QWOSVersion()->doubleValue() < 7) return;  // QWMapView has scrolled before the selection
  auto region = map->region();
  region.center = coordinateBelowCallout();
  map->setRegionAnimated(region, true);
}
void QWAnnotationView::removeCallout() {
  clearBindingsContext(this);
  if (auto controller = std::exchange(calloutViewController_, nullptr)) {
    controller->beginAppearanceTransitionAnimated(false, true);
    controller->view()->removeFromSuperview();
    controller->endAppearanceTransition();
  }
  setCalloutView(nullptr);
}

Ref<MKCalloutView> QWAnnotationView::newCalloutView() {
  if (!calloutViewControllerCreationBlock()) return super::newCalloutView();
  auto controller = calloutViewController();
  if (!controller) return {};
  auto callout = make<QWCalloutView>();
  callout->setMapView(mapView());
  callout->setCoordinate(coordinateOfAnnotation(annotation()));
  callout->setCalloutSize(calloutViewControllerSize());
  callout->setCalloutView(controller->view());
  callout->addSubview(controller->view());
  setCalloutView(callout);
  return callout;
}
void QWAnnotationView::didAddSubview(const Ref<UIView>& view) {
  super::didAddSubview(view);
  if (calloutView() && view == calloutView() && calloutViewController_)
    calloutViewController_->endAppearanceTransition();
}
