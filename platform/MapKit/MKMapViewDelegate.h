// The delegate is notified of what happens on a map, and provides the views of its annotations. Maps support neither
// overlays, user tracking nor dragged annotations, and loading a map never fails, so the functions for these events are
// never called.
#pragma once
#include "platform/Foundation/NSError.h"
#include "platform/MapKit/MKAnnotation.h"
#include "platform/MapKit/MKAnnotationView.h"

class UIControl;

enum MKUserTrackingMode : int64_t {
  MKUserTrackingModeNone,
  MKUserTrackingModeFollow,
  MKUserTrackingModeFollowWithHeading
};
enum MKAnnotationViewDragState : uint64_t {
  MKAnnotationViewDragStateNone,
  MKAnnotationViewDragStateStarting,
  MKAnnotationViewDragStateDragging,
  MKAnnotationViewDragStateCanceling,
  MKAnnotationViewDragStateEnding
};

class MKMapViewDelegate {
 public:
  using Map = const Ref<MKMapView>&;
  using View = const Ref<MKAnnotationView>&;
  // Called at the start and end of each move. Everything that fingers do to the map until it comes to rest counts as
  // one move.
  virtual void mapViewRegionWillChangeAnimated(Map, bool) {}
  virtual void mapViewRegionDidChangeAnimated(Map, bool) {}

  virtual void mapViewWillStartLoadingMap(Map) {}
  virtual void mapViewDidFinishLoadingMap(Map) {}
  virtual void mapViewDidFailLoadingMapWithError(Map, const Ref<NSError>&) {}
  virtual void mapViewWillStartRenderingMap(Map) {}
  virtual void mapViewDidFinishRenderingMapFullyRendered(Map, bool) {}

  // Returns the view of an annotation, or null for the standard view.
  virtual Ref<MKAnnotationView> mapViewViewForAnnotation(Map, const Object&) { return {}; }
  virtual void mapViewDidAddAnnotationViews(Map, const Array&) {}
  virtual void mapViewAnnotationViewCalloutAccessoryControlTapped(Map, View, const Ref<UIControl>&) {}
  virtual void mapViewDidSelectAnnotationView(Map, View) {}
  virtual void mapViewDidDeselectAnnotationView(Map, View) {}

  virtual void mapViewWillStartLocatingUser(Map) {}
  virtual void mapViewDidStopLocatingUser(Map) {}
  virtual void mapViewDidUpdateUserLocation(Map, const Ref<MKUserLocation>&) {}
  virtual void mapViewDidFailToLocateUserWithError(Map, const Ref<NSError>&) {}

  virtual void mapViewAnnotationViewDidChangeDragStateFromOldState(Map, View, MKAnnotationViewDragState,
                                                                   MKAnnotationViewDragState) {}
  virtual void mapViewDidChangeUserTrackingModeAnimated(Map, MKUserTrackingMode, bool) {}
  virtual Object mapViewRendererForOverlay(Map, const Object&) { return {}; }
  virtual void mapViewDidAddOverlayRenderers(Map, const Array&) {}
  virtual Object mapViewViewForOverlay(Map, const Object&) { return {}; }
  virtual void mapViewDidAddOverlayViews(Map, const Array&) {}

 protected:
  ~MKMapViewDelegate() = default;
};
