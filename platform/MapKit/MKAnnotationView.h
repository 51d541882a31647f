// Shows where an annotation lies on a map, and over itself a callout while it is selected.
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

  ACCESSORS(Ref<UIImage>, image, setImage)          // the view has its size
  PROPERTY(CGPoint, centerOffset, setCenterOffset)  // from the annotation's place to the middle of the view
  PROPERTY(CGPoint, calloutOffset, setCalloutOffset)

  ACCESSORS(bool, selected, setSelected)
  bool isSelected() const { return selected_; }
  virtual void setSelectedAnimated(bool selected, bool animated);

  PROPERTY(bool, canShowCallout, setCanShowCallout)
  PROPERTY(Ref<UIView>, leftCalloutAccessoryView, setLeftCalloutAccessoryView)  // the delegate hears of their taps
  PROPERTY(Ref<UIView>, rightCalloutAccessoryView, setRightCalloutAccessoryView)
  virtual Ref<MKCalloutView> newCalloutView();  // nothing without a title
  void showCallout(bool animated);
  void hideCallout(bool animated);
  CGRect calloutFrame() const;  // none without one

  Ref<MKMapView> map() const;
  void calloutAccessoryTapped(const Object& control);
  OPERATION("calloutAccessoryTapped:", calloutAccessoryTapped)

  void drawRect(CGRect rect) override;
  void layoutSubviews() override;
  bool pointInsideWithEvent(CGPoint point, const Ref<UIEvent>& event) override;  // or inside the callout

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

// The viewer's own place.
class UserLocationView : public MKAnnotationView {
  OBJECT(UserLocationView, MKAnnotationView)
  void init(const Object& annotation, const String& reuseIdentifier) override;
  void drawRect(CGRect rect) override;
};
