/*
 * Draws annotations and manages the callout above them. Selection and callout are separate:
 * setSelectedAnimated records the state, while showCallout and hideCallout create and remove the
 * bubble. callout_ is set from showCallout until hideCallout begins, and calloutFrame, layout and
 * hit testing all depend on it. The pin and the user's dot have fixed sizes and are drawn in code.
 */
#include "platform/MapKit/MKAnnotationView.h"

#include <cmath>
#include <numbers>

#include "platform/Graphics/UIGraphics.h"
#include "platform/MapKit/MKCalloutView.h"
#include "platform/MapKit/MKMapView.h"
#include "platform/UIKit/Controls/UIControl.h"

IMPLEMENT(MKAnnotationView)
IMPLEMENT(MKPinAnnotationView)
IMPLEMENT(UserLocationView)

void MKAnnotationView::init(const Object& annotation, const String& reuseIdentifier) {
  // The view has no size until an image or a subclass gives it one.
  UIView::init(CGRect());
  setOpaque(false);
  setAnnotation(annotation);
  reuseIdentifier_ = reuseIdentifier;
}
String MKAnnotationView::reuseIdentifier() const { return reuseIdentifier_; }
Ref<MKMapView> MKAnnotationView::map() const { return as<MKMapView>(superview()); }

Ref<UIImage> MKAnnotationView::image() const { return image_; }
void MKAnnotationView::setImage(Ref<UIImage> image) {
  write<0>(image_, image, "image");
  // Null leaves the bounds as they were.
  if (image) setBounds({{0, 0}, image->size()});
  setNeedsDisplay();
}
void MKAnnotationView::drawRect(CGRect) {
  if (image_) image_->drawInRect(bounds());
}

// ---- selection

bool MKAnnotationView::selected() const { return selected_; }
void MKAnnotationView::setSelected(bool selected) { setSelectedAnimated(selected, false); }
void MKAnnotationView::setSelectedAnimated(bool selected, bool) { write<0>(selected_, selected, "selected"); }

Ref<MKCalloutView> MKAnnotationView::newCalloutView() {
  auto title = textOfAnnotation(annotation(), "title");
  if (!title || !title->length()) return {};
  auto callout = make<MKCalloutView>();
  callout->setCalloutTitle(title);
  callout->setCalloutSubtitle(textOfAnnotation(annotation(), "subtitle"));
  callout->setAccessoryViews(leftCalloutAccessoryView(), rightCalloutAccessoryView());
  // Either view may be null or something other than a control. The cast then gives null and no
  // action is registered.
  for (auto& view : {leftCalloutAccessoryView(), rightCalloutAccessoryView()})
    if (auto control = as<UIControl>(view))
      control->addTargetActionForControlEvents(this, "calloutAccessoryTapped:", UIControlEventTouchUpInside);
  return callout;
}
void MKAnnotationView::calloutAccessoryTapped(const Object& control) {
  // The map is found through the superview, so a view that isn't directly inside a map notifies
  // nobody.
  auto map = this->map();
  if (auto listener = map ? map->delegate() : nullptr)
    listener->mapViewAnnotationViewCalloutAccessoryControlTapped(map, this, as<UIControl>(control));
}

static constexpr double fade = 0.2;
void MKAnnotationView::showCallout(bool animated) {
  // The old callout goes at once, even if no new one follows because callouts are disabled or
  // there is no title.
  hideCallout(false);
  if (!canShowCallout()) return;
  callout_ = newCalloutView();
  if (!callout_) return;
  // calloutFrame measures callout_, which must therefore be set by now.
  callout_->setFrame(calloutFrame());
  auto callout = callout_;
  addSubview(callout);
  if (!animated) return;
  // Set outside of the animation, as the value from which the fade starts.
  callout->setAlpha(0);
  UIView::animateWithDurationAnimations(fade, [&] { callout->setAlpha(1); });
}
void MKAnnotationView::hideCallout(bool animated) {
  // Clearing callout_ first makes calloutFrame empty, so touches there no longer count as inside
  // this view while the bubble is still fading.
  auto callout = std::exchange(callout_, nullptr);
  if (!callout) return;
  callout->setUserInteractionEnabled(false);
  if (!animated) return callout->removeFromSuperview();
  // The completion runs after this method has returned, so it holds its own reference to the
  // callout.
  UIView::animateWithDurationAnimationsCompletion(
      fade, [&] { callout->setAlpha(0); }, [callout](bool) { callout->removeFromSuperview(); });
}
// Centres the callout above the view, with its lower edge at the top of the view unless
// calloutOffset moves it. For a view 26 points wide and a callout of 120 x 55, x is (26 - 120) / 2
// = -47 and y is -55.
CGRect MKAnnotationView::calloutFrame() const {
  if (!callout_) return {};
  auto size = callout_->_preferredContentSize();
  return {{std::round((bounds().size.width - size.width) / 2) + calloutOffset().x, calloutOffset().y - size.height},
          size};
}
void MKAnnotationView::layoutSubviews() {
  super::layoutSubviews();
  if (callout_) callout_->setFrame(calloutFrame());
}
bool MKAnnotationView::pointInsideWithEvent(CGPoint point, const Ref<UIEvent>& event) {
  return super::pointInsideWithEvent(point, event) || CGRectContainsPoint(calloutFrame(), point);
}

// ---- standard views

void MKPinAnnotationView::init(const Object& annotation, const String& reuseIdentifier) {
  super::init(annotation, reuseIdentifier);
  // The offset below is half of this height, so the two must change together.
  setBounds({{0, 0}, {26, 40}});
  setCenterOffset({0, -20});  // puts the tip of the pin on the coordinate
}
void MKPinAnnotationView::drawRect(CGRect rect) {
  // An image replaces the drawn pin.
  if (image()) return super::drawRect(rect);
  auto context = UIGraphicsGetCurrentContext();
  CGFloat middle = bounds().size.width / 2, foot = bounds().size.height;
  constexpr CGFloat radius = 9, top = 2;
  UIColor::colorWithWhiteAlpha(0, 0.25)->setFill();
  CGContextFillEllipseInRect(context, {{middle - 5, foot - 3}, {10, 3}});
  UIColor::colorWithWhiteAlpha(0.45, 1)->setFill();
  // The needle starts at the centre of the head, at y = 11, and ends at 39. The head is filled
  // afterwards and covers its upper part.
  CGContextFillRect(context, {{middle - 1, top + radius}, {2, foot - top - radius - 1}});
  UIColor::colorWithRedGreenBlueAlpha(0.85, 0.16, 0.14, 1)->setFill();
  CGContextFillEllipseInRect(context, {{middle - radius, top}, {2 * radius, 2 * radius}});
  UIColor::colorWithWhiteAlpha(1, 0.55)->setFill();
  CGContextFillEllipseInRect(context, {{middle - 5, top + 3}, {6, 6}});
}

void UserLocationView::init(const Object& annotation, const String& reuseIdentifier) {
  super::init(annotation, reuseIdentifier);
  setBounds({{0, 0}, {22, 22}});
  setCanShowCallout(true);
}
void UserLocationView::drawRect(CGRect) {
  auto context = UIGraphicsGetCurrentContext();
  UIColor::whiteColor()->setFill();
  // With bounds of 22 points, the white disc is 20 wide and the blue one 14, which leaves a white
  // ring of 3.
  CGContextFillEllipseInRect(context, CGRectInset(bounds(), 1, 1));
  UIColor::colorWithRedGreenBlueAlpha(0.1, 0.45, 0.95, 1)->setFill();
  CGContextFillEllipseInRect(context, CGRectInset(bounds(), 4, 4));
}
