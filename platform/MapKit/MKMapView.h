// A map with annotations. Dragging moves it, a pinch or the wheel zooms, and a tap on an annotation selects it. There
// are no map images: the ground has a single colour, with lines of latitude and longitude.
//
// During an animation, `region` is already the region at its end.
#pragma once
#include <map>
#include <optional>

#include "platform/CoreLocation/CLLocationManager.h"
#include "platform/MapKit/MKMapViewDelegate.h"
#include "platform/MapKit/MapViewport.h"
#include "platform/UIKit/Gestures/UIPanGestureRecognizer.h"
#include "platform/UIKit/Gestures/UIPinchGestureRecognizer.h"
#include "platform/UIKit/Gestures/UITapGestureRecognizer.h"

class CADisplayLink;

enum MKMapType : int64_t { MKMapTypeStandard, MKMapTypeSatellite, MKMapTypeHybrid };

class MKMapView : public UIView, public UIGestureRecognizerDelegate, public CLLocationManagerDelegate {
  OBJECT(MKMapView, UIView)
  void init(CGRect frame) override;
  PROPERTY(MKMapType, mapType, setMapType)
  // Setting a delegate replaces the annotation views that were created while there was none.
  ACCESSORS(Weak<MKMapViewDelegate>, delegate, setDelegate)

  // ---- the visible region. Setting a region makes all of it visible, and throws if it is invalid.

  ACCESSORS(MKCoordinateRegion, region, setRegion)
  virtual void setRegionAnimated(MKCoordinateRegion region, bool animated);
  MKCoordinateRegion regionThatFits(MKCoordinateRegion region) const;
  ACCESSORS(CLLocationCoordinate2D, centerCoordinate, setCenterCoordinate)
  virtual void setCenterCoordinateAnimated(CLLocationCoordinate2D coordinate, bool animated);
  CGPoint convertCoordinateToPointToView(CLLocationCoordinate2D coordinate, const Ref<UIView>& view) const;
  CLLocationCoordinate2D convertPointToCoordinateFromView(CGPoint point, const Ref<UIView>& view) const;

  // ---- annotations. Each gets its view when it first becomes visible or is selected.

  // The annotations are in no particular order. They include the user's location while it is shown.
  READONLY(Array, annotations)
  void addAnnotation(const Object& annotation) { addAnnotations(arrayOf(annotation)); }
  void addAnnotations(const Array& annotations);
  void removeAnnotation(const Object& annotation) { removeAnnotations(arrayOf(annotation)); }
  void removeAnnotations(const Array& annotations);
  Ref<MKAnnotationView> viewForAnnotation(const Object& annotation) const;
  Ref<MKAnnotationView> dequeueReusableAnnotationViewWithIdentifier(const String& identifier);

  READONLY(Array, selectedAnnotations)  // at most one
  virtual void selectAnnotationAnimated(const Object& annotation, bool animated);
  void deselectAnnotationAnimated(const Object& annotation, bool animated);

  // ---- the user's location

  ACCESSORS(bool, showsUserLocation, setShowsUserLocation)
  READONLY(Ref<MKUserLocation>, userLocation)
  void locationManagerDidUpdateToLocationFromLocation(Manager manager, const Ref<CLLocation>& to,
                                                      const Ref<CLLocation>& from) override;
  void locationManagerDidFailWithError(Manager manager, const Ref<NSError>& error) override;

  // ---- touches and animation

  void drag(const Ref<UIPanGestureRecognizer>& pan);
  void pinch(const Ref<UIPinchGestureRecognizer>& pinch);
  void tap(const Ref<UITapGestureRecognizer>& tap);
  void advanceAnimation();
  void notifyLoaded();
  OPERATION("drag:", drag)
  OPERATION("pinch:", pinch)
  OPERATION("tap:", tap)
  OPERATION("advanceAnimation", advanceAnimation)
  OPERATION("notifyLoaded", notifyLoaded)
  void interruptAnimation();                // called when a finger touches the map, which stops an animation
  void finishRegionChangeUnlessAnimated();  // called when the last finger has left the map
  bool gestureRecognizerShouldReceiveTouch(Recognizer recognizer, const Ref<UITouch>& touch) override;
  bool gestureRecognizerShouldRecognizeSimultaneouslyWithGestureRecognizer(Recognizer one, Recognizer other) override;
  Ref<UIGestureRecognizer> scrollingRecognizer() const override { return dragRecognizer_; }
  bool scrollByWheel(CGPoint offset) override;

  void drawRect(CGRect rect) override;
  void layoutSubviews() override;
  void didMoveToWindow() override;

 protected:
  void dealloc() override;

 private:
  // ---- moving
  void moveTo(const MapViewport& viewport, bool animated);
  void animateTo(const MapViewport& viewport, double seconds);
  void setShownViewport(const MapViewport& viewport);
  void updateViewportAfterResize();
  void beginRegionChange(bool animated);
  void finishRegionChange(bool animated);
  bool stopAnimation();
  bool hasSize() const { return bounds().size.width > 0 && bounds().size.height > 0; }

  MapViewport shownViewport_, targetViewport_, startViewport_;
  // The region that was set last. It stays visible when the map is resized, until the user drags or zooms the map, or
  // stops an animation by touching it. Moving the map to show a callout doesn't change this region.
  std::optional<MKCoordinateRegion> requestedRegion_;
  CGSize laidOutSize_;  // the map's size in the last layout
  double animationStart_ = 0, animationDuration_ = 0;
  Ref<CADisplayLink> displayLink_;
  bool isRegionChanging_ = false;  // whether the delegate was notified of the start of a move, but not of its end yet
  bool hasLoaded_ = false;
  CGFloat lastPinchScale_ = 1;
  Ref<UIPanGestureRecognizer> dragRecognizer_;
  Ref<UIPinchGestureRecognizer> pinchRecognizer_;

  // ---- annotations
  struct AnnotationEntry {
    Object annotation;
    Ref<MKAnnotationView> view;
    bool wasCreatedWithoutDelegate = false;  // the view was created while there was no delegate that could provide one
  };
  AnnotationEntry* entryFor(const Object& annotation);
  void addEntry(const Object& annotation);
  void removeEntry(const Object& annotation);
  void recycleView(AnnotationEntry& entry);
  void addAnnotationViews(const std::vector<Object>& annotations);
  Ref<MKAnnotationView> createAnnotationView(const Object& annotation);
  void positionView(const AnnotationEntry& entry, CGPoint position);
  void updateAnnotationViews();
  CGPoint offsetToShowCallout(const MapViewport& viewport, CGSize size) const;

  Weak<MKMapViewDelegate> delegate_;
  std::vector<AnnotationEntry> entries_;
  std::map<std::string, std::vector<Ref<MKAnnotationView>>> reusableViews_;
  Object selectedAnnotation_;
  Ref<MKUserLocation> userLocation_ = make<MKUserLocation>();
  Ref<CLLocationManager> locationManager_;
};
