// A map with marks on it. A finger drags it, two fingers and the wheel zoom, and a tap on a mark selects it. It knows
// no pictures of the earth: the ground is plain, with lines of latitude and longitude.
//
// Where it is set to go to is its region at once; what shows may still be on the way.
#pragma once
#include <map>
#include <optional>

#include "platform/CoreLocation/CLLocationManager.h"
#include "platform/MapKit/MKMapViewDelegate.h"
#include "platform/MapKit/MapPlace.h"
#include "platform/UIKit/Gestures/UIPanGestureRecognizer.h"
#include "platform/UIKit/Gestures/UIPinchGestureRecognizer.h"
#include "platform/UIKit/Gestures/UITapGestureRecognizer.h"

class CADisplayLink;

enum MKMapType : int64_t { MKMapTypeStandard, MKMapTypeSatellite, MKMapTypeHybrid };

class MKMapView : public UIView, public UIGestureRecognizerDelegate, public CLLocationManagerDelegate {
  OBJECT(MKMapView, UIView)
  void init(CGRect frame) override;
  PROPERTY(MKMapType, mapType, setMapType)
  ACCESSORS(Weak<MKMapViewDelegate>, delegate, setDelegate)  // gives its own views to what came into sight without one

  // ---- what shows. A region comes into sight whole; what is none raises.

  ACCESSORS(MKCoordinateRegion, region, setRegion)
  virtual void setRegionAnimated(MKCoordinateRegion region, bool animated);
  MKCoordinateRegion regionThatFits(MKCoordinateRegion region) const;
  ACCESSORS(CLLocationCoordinate2D, centerCoordinate, setCenterCoordinate)
  virtual void setCenterCoordinateAnimated(CLLocationCoordinate2D coordinate, bool animated);
  CGPoint convertCoordinateToPointToView(CLLocationCoordinate2D coordinate, const Ref<UIView>& view) const;
  CLLocationCoordinate2D convertPointToCoordinateFromView(CGPoint point, const Ref<UIView>& view) const;

  // ---- annotations. Each gets its view when it first comes into sight.

  READONLY(Array, annotations)  // each once, in no order that callers may rely on; the viewer's place while it shows
  void addAnnotation(const Object& annotation) { addAnnotations(arrayOf(annotation)); }
  void addAnnotations(const Array& annotations);
  void removeAnnotation(const Object& annotation) { removeAnnotations(arrayOf(annotation)); }
  void removeAnnotations(const Array& annotations);
  Ref<MKAnnotationView> viewForAnnotation(const Object& annotation) const;
  Ref<MKAnnotationView> dequeueReusableAnnotationViewWithIdentifier(const String& identifier);

  READONLY(Array, selectedAnnotations)  // one at the most
  virtual void selectAnnotationAnimated(const Object& annotation, bool animated);
  void deselectAnnotationAnimated(const Object& annotation, bool animated);

  // ---- the viewer's place

  ACCESSORS(bool, showsUserLocation, setShowsUserLocation)
  READONLY(Ref<MKUserLocation>, userLocation)
  void locationManagerDidUpdateToLocationFromLocation(Manager manager, const Ref<CLLocation>& to,
                                                      const Ref<CLLocation>& from) override;
  void locationManagerDidFailWithError(Manager manager, const Ref<NSError>& error) override;

  // ---- what fingers and time do

  void drag(const Ref<UIPanGestureRecognizer>& pan);
  void pinch(const Ref<UIPinchGestureRecognizer>& pinch);
  void tap(const Ref<UITapGestureRecognizer>& tap);
  void step();
  void tellLoaded();
  OPERATION("drag:", drag)
  OPERATION("pinch:", pinch)
  OPERATION("tap:", tap)
  OPERATION("step", step)
  OPERATION("tellLoaded", tellLoaded)
  void interruptAnimation();        // a finger came down
  void finishMoveUnlessAnimated();  // the last one left
  bool gestureRecognizerShouldReceiveTouch(Recognizer recognizer, const Ref<UITouch>& touch) override;
  bool gestureRecognizerShouldRecognizeSimultaneouslyWithGestureRecognizer(Recognizer one, Recognizer other) override;
  Ref<UIGestureRecognizer> scrollingRecognizer() const override { return dragRecognizer_; }
  bool scrollByWheel(CGPoint way) override;

  void drawRect(CGRect rect) override;
  void layoutSubviews() override;
  void didMoveToWindow() override;

 protected:
  void dealloc() override;

 private:
  // ---- moving
  void moveTo(const MapPlace& place, bool animated);
  void animateTo(const MapPlace& place, double seconds);
  void setShownPlace(const MapPlace& place);
  void beginMove(bool animated);
  void finishMove(bool animated);
  bool stopAnimation();
  bool hasSize() const { return bounds().size.width > 0 && bounds().size.height > 0; }

  MapPlace shownPlace_, targetPlace_, startPlace_;
  std::optional<MKCoordinateRegion>
      requestedRegion_;  // it stays in sight when the size changes, until fingers move the map
  CGSize laidOutSize_;   // that it was laid out with last
  double animationStart_ = 0, animationDuration_ = 0;
  Ref<CADisplayLink> displayLink_;
  bool isMoving_ = false;  // as the delegate knows
  bool hasLoaded_ = false;
  CGFloat lastPinchScale_ = 1;
  Ref<UIPanGestureRecognizer> dragRecognizer_;
  Ref<UIPinchGestureRecognizer> pinchRecognizer_;

  // ---- marks
  struct Mark {
    Object annotation;
    Ref<MKAnnotationView> view;
    bool wasCreatedWithoutDelegate = false;  // there was no delegate to give the view
  };
  Mark* markOf(const Object& annotation);
  void addMark(const Object& annotation);
  void removeMark(const Object& annotation);
  void recycleView(Mark& mark);
  void addAnnotationViews(const std::vector<Object>& annotations);
  Ref<MKAnnotationView> createAnnotationView(const Object& annotation);
  void positionView(const Mark& mark, CGPoint at);
  void updateAnnotationViews();
  void moveCalloutIntoView(const MKAnnotationView& view);

  Weak<MKMapViewDelegate> delegate_;
  std::vector<Mark> marks_;
  std::map<std::string, std::vector<Ref<MKAnnotationView>>> reusableViews_;
  Object selectedAnnotation_;
  Ref<MKUserLocation> userLocation_ = make<MKUserLocation>();
  Ref<CLLocationManager> locationManager_;
};
