// The view of an annotation on a map. While it is selected, it can show a callout above itself.
#pragma once
#include "platform/Graphics/UIImage.h"
#include "platform/UIKit/Views/UIView.h"

class MKCalloutView;
class MKMapView;

class MKAnnotationView : public UIView {
  OBJECT(MKAnnotationView, UIView)
  virtual void init(const Object& annotation, const String& reuseIdentifier);
  PROPERTY(Object, annotation, setAnnotation)
  READONLY(String, reuseIdentifier)
  virtual void prepareForReuse() {}

  ACCESSORS(Ref<UIImage>, image, setImage)          // setting it resizes the view to the image
  PROPERTY(CGPoint, centerOffset, setCenterOffset)  // from the annotation's coordinate to the view's centre, in points
  PROPERTY(CGPoint, calloutOffset, setCalloutOffset)

  ACCESSORS(bool, selected, setSelected)
  bool isSelected() const { return selected_; }
  virtual void setSelectedAnimated(bool selected, bool animated);

  PROPERTY(bool, canShowCallout, setCanShowCallout)
  // The map's delegate is notified of taps on an accessory view if that is a control.
  PROPERTY(Ref<UIView>, leftCalloutAccessoryView, setLeftCalloutAccessoryView)
  PROPERTY(Ref<UIView>, rightCalloutAccessoryView, setRightCalloutAccessoryView)
  virtual Ref<MKCalloutView> newCalloutView();  // returns null if the annotation has no title
  void showCallout(bool animated);
  void hideCallout(bool animated);
  CGRect calloutFrame() const;  // empty if no callout is shown

  Ref<MKMapView> map() const;
  void calloutAccessoryTapped(const Object& control);
  OPERATION("calloutAccessoryTapped:", calloutAccessoryTapped)

  void drawRect(CGRect rect) override;
  void layoutSubviews() override;
  bool pointInsideWithEvent(CGPoint point, const Ref<UIEvent>& event) override;  // also true inside the callout

 private:
  String reuseIdentifier_;
  Ref<UIImage> image_;
  bool selected_ = false;
  Ref<MKCalloutView> callout_;
};

class MKPinAnnotationView : public MKAnnotationView {
  OBJECT(MKPinAnnotationView, MKAnnotationView)
  void init(const Object& annotation, const String& reuseIdentifier) override;
  void drawRect(CGRect rect) override;
};

// A blue dot that marks the user's own location.
class UserLocationView : public MKAnnotationView {
  OBJECT(UserLocationView, MKAnnotationView)
  void init(const Object& annotation, const String& reuseIdentifier) override;
  void drawRect(CGRect rect) override;
};
