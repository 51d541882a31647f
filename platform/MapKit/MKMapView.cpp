#include "platform/MapKit/MKMapView.h"

#include <algorithm>
#include <cmath>

#include "platform/CoreAnimation/CAAnimation.h"
#include "platform/CoreAnimation/CADisplayLink.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/MapKit/MKCalloutView.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/Runtime/NSException.h"
#include "platform/UIKit/Gestures/Touches.h"
#include "platform/UIKit/Gestures/WheelPinch.h"

IMPLEMENT(MKMapView)

namespace {
// Sees every finger on the map, from the first that comes down to the last that leaves.
class MapDragRecognizer : public UIPanGestureRecognizer {
  OBJECT(MapDragRecognizer, UIPanGestureRecognizer)
 protected:
  void touchesBegan() override {
    if (auto map = as<MKMapView>(view())) map->hold();
    super::touchesBegan();
  }
  void reset() override {
    super::reset();
    if (auto map = as<MKMapView>(view())) map->letGo();
  }
};
IMPLEMENT(MapDragRecognizer)

// The second finger may come while the first one drags.
class MapPinchRecognizer : public UIPinchGestureRecognizer {
  OBJECT(MapPinchRecognizer, UIPinchGestureRecognizer)
 protected:
  void touchesMoved() override {
    if (numberOfTouches() > 1) super::touchesMoved();
  }
};
IMPLEMENT(MapPinchRecognizer)
}  // namespace

void MKMapView::init(CGRect frame) {
  UIView::init(frame);
  setClipsToBounds(true);
  setOpaque(true);
  setContentMode(UIViewContentModeRedraw);
  drag_ = make<MapDragRecognizer>(Object(this), "drag:");
  pinch_ = make<MapPinchRecognizer>(Object(this), "pinch:");
  for (const Ref<UIGestureRecognizer>& each :
       {Ref<UIGestureRecognizer>(drag_), Ref<UIGestureRecognizer>(pinch_),
        Ref<UIGestureRecognizer>(make<UITapGestureRecognizer>(Object(this), "tap:"))}) {
    each->setDelegate(this);
    addGestureRecognizer(each);
  }
  show(target_ = MapPlace().fitting(bounds().size));
}
void MKMapView::dealloc() {
  setShowsUserLocation(false);
  stop();
  super::dealloc();
}
void MKMapView::didMoveToWindow() {
  super::didMoveToWindow();
  if (!window() && stop()) arrive(true);  // nobody sees the rest of the way
}

// ---- regions

MKCoordinateRegion MKMapView::region() const { return !hasSize() && asked_ ? *asked_ : target_.region(bounds().size); }
void MKMapView::setRegion(MKCoordinateRegion region) { setRegionAnimated(region, false); }

static void check(const MKCoordinateRegion& region) {
  auto& [latitude, longitude] = region.span;
  if (!CLLocationCoordinate2DIsValid(region.center) || !(latitude >= 0) || !(longitude >= 0))
    throw NSException(NSInvalidArgumentException, "Invalid Region");
}
void MKMapView::setRegionAnimated(MKCoordinateRegion region, bool animated) {
  check(region);
  asked_ = region;
  if (hasSize()) moveTo(MapPlace::showing(region, bounds().size), animated);
}
MKCoordinateRegion MKMapView::regionThatFits(MKCoordinateRegion region) const {
  check(region);
  return hasSize() ? MapPlace::showing(region, bounds().size).region(bounds().size) : region;
}

CLLocationCoordinate2D MKMapView::centerCoordinate() const { return region().center; }
void MKMapView::setCenterCoordinate(CLLocationCoordinate2D coordinate) {
  setCenterCoordinateAnimated(coordinate, false);
}
void MKMapView::setCenterCoordinateAnimated(CLLocationCoordinate2D coordinate, bool animated) {
  auto to = region();
  to.center = coordinate;
  check(to);
  if (asked_) asked_->center = coordinate;
  if (hasSize()) moveTo(MapPlace{MapPlace::project(coordinate), target_.width}.fitting(bounds().size), animated);
}

CGPoint MKMapView::convertCoordinateToPointToView(CLLocationCoordinate2D coordinate, const Ref<UIView>& view) const {
  return convertPointToView(target_.pointOf(coordinate, bounds().size), view);
}
CLLocationCoordinate2D MKMapView::convertPointToCoordinateFromView(CGPoint point, const Ref<UIView>& view) const {
  return MapPlace::coordinateOf(target_.earthAt(convertPointFromView(point, view), bounds().size));
}

// ---- moving

void MKMapView::show(const MapPlace& place) {
  shown_ = place;
  setNeedsDisplay();
  setNeedsLayout();
}
void MKMapView::begin(bool animated) {
  if (std::exchange(moves_, true)) return;
  if (auto told = delegate()) told->mapViewRegionWillChangeAnimated(this, animated);
}
void MKMapView::arrive(bool animated) {
  show(target_);
  if (!std::exchange(moves_, false)) return;
  if (auto told = delegate()) told->mapViewRegionDidChangeAnimated(this, animated);
}
bool MKMapView::stop() {
  auto frames = std::exchange(frames_, nullptr);
  if (frames) frames->invalidate();
  return bool(frames);
}

void MKMapView::moveTo(const MapPlace& place, bool animated) {
  constexpr double seconds = 0.35;
  KeepAlive alive(this);
  animated = animated && window() && UIView::areAnimationsEnabled();
  stop();
  begin(animated);
  if (animated) return setOut(place, seconds);
  target_ = place;
  arrive(false);
}
void MKMapView::setOut(const MapPlace& place, double seconds) {
  from_ = shown_;
  target_ = place;
  begin_ = CACurrentMediaTime();
  lasts_ = seconds;
  frames_ = CADisplayLink::displayLinkWithTargetSelector(this, "step");
  frames_->addToRunLoopForMode(NSRunLoop::mainRunLoop(), NSRunLoopCommonModes);
}
void MKMapView::step() {
  KeepAlive alive(this);
  double left = std::max(0.0, 1 - (CACurrentMediaTime() - begin_) / lasts_);
  show(from_.onTheWayTo(target_, 1 - left * left * left));
  if (!left && stop()) arrive(true);
}

// ---- fingers and the wheel

void MKMapView::hold() {
  if (!stop()) return;
  target_ = shown_;
  asked_.reset();
}
void MKMapView::letGo() {
  if (!frames_) arrive(false);
}
void MKMapView::drag(const Ref<UIPanGestureRecognizer>& pan) {
  auto way = pan->translationInView(this);
  pan->setTranslationInView({}, this);
  if (pan->state() == UIGestureRecognizerStateBegan) return begin(false);  // that way told a drag from a touch
  if (pan->state() == UIGestureRecognizerStateChanged) {
    asked_.reset();
    stop();
    begin(false);
    show(target_ = shown_.moved(way).fitting(bounds().size));
  }
  if (pan->state() != UIGestureRecognizerStateEnded) return;
  // It glides on with the finger's speed.
  constexpr double seconds = 0.9, slow = 50;
  auto speed = pan->velocityInView(this);
  if (std::hypot(speed.x, speed.y) < slow) return;
  setOut(shown_.moved({speed.x * seconds / 3, speed.y * seconds / 3}).fitting(bounds().size), seconds);
}
void MKMapView::pinch(const Ref<UIPinchGestureRecognizer>& pinch) {
  auto before = std::exchange(pinched_, pinch->scale());
  if (pinch->state() == UIGestureRecognizerStateBegan) return begin(false);
  if (pinch->state() != UIGestureRecognizerStateChanged) return;
  asked_.reset();
  stop();
  begin(false);
  show(target_ = shown_.zoomed(pinched_ / before, pinch->locationInView(this), bounds().size));
}
bool MKMapView::scrollByWheel(CGPoint way) {
  WheelPinch::shared().pinchByWheel({Touches::wheelPosition(), way, true});
  return true;
}

static bool liesInCallout(Ref<UIView> view) {
  while (view && !is<MKCalloutView>(view) && !is<MKMapView>(view)) view = view->superview();
  return is<MKCalloutView>(view);
}
bool MKMapView::gestureRecognizerShouldReceiveTouch(Recognizer recognizer, const Ref<UITouch>& touch) {
  return !is<UITapGestureRecognizer>(recognizer) || !liesInCallout(touch->view());
}
bool MKMapView::gestureRecognizerShouldRecognizeSimultaneouslyWithGestureRecognizer(Recognizer one, Recognizer other) {
  auto moves = [&](Recognizer each) { return each == drag_ || each == pinch_; };
  return moves(one) && moves(other);
}

// ---- the ground

void MKMapView::layoutSubviews() {
  super::layoutSubviews();
  if (!hasSize()) return;
  if (std::exchange(size_, bounds().size) != bounds().size) {
    target_ = asked_ ? MapPlace::showing(*asked_, size_) : target_.fitting(size_);
    if (!frames_) show(target_);
  }
  placeMarks();
  if (!window() || std::exchange(hasLoaded_, true)) return;
  performSelectorWithObjectAfterDelay(this, "tellLoaded", nullptr, 0);
}
void MKMapView::tellLoaded() {
  KeepAlive alive(this);
  auto tell = [&](auto what) {
    if (auto told = delegate()) what(*told);
  };
  tell([&](auto& told) { told.mapViewWillStartLoadingMap(this); });
  tell([&](auto& told) { told.mapViewDidFinishLoadingMap(this); });
  tell([&](auto& told) { told.mapViewWillStartRenderingMap(this); });
  tell([&](auto& told) { told.mapViewDidFinishRenderingMapFullyRendered(this, true); });
}

// In degrees: the finest that leaves room between the lines.
static double stepBetweenLines(CGFloat pointsADegree) {
  constexpr CGFloat room = 70;
  double step = 30;
  for (double finer : {15.0, 10.0, 5.0, 2.0, 1.0})
    if (finer * pointsADegree >= room) step = finer;
  for (double tenth = 0.1; tenth > 1e-7; tenth /= 10)
    for (double finer : {5.0, 2.0, 1.0})
      if (finer * tenth * pointsADegree >= room) step = finer * tenth;
  return step;
}
void MKMapView::drawRect(CGRect) {
  auto context = UIGraphicsGetCurrentContext();
  auto size = bounds().size;
  if (!hasSize()) return;
  UIColor::colorWithRedGreenBlueAlpha(0.90, 0.89, 0.86, 1)->setFill();
  CGContextFillRect(context, bounds());
  auto line = UIColor::colorWithRedGreenBlueAlpha(0.78, 0.77, 0.73, 1);
  auto chief = UIColor::colorWithRedGreenBlueAlpha(0.62, 0.61, 0.58, 1);  // the equator, and where longitudes begin
  auto from = shown_.earthAt({0, 0}, size), to = shown_.earthAt({size.width, size.height}, size);
  double step = stepBetweenLines(shown_.width / 360);
  double south = MapPlace::coordinateOf({0, std::min(to.y, 1.0)}).latitude;
  double north = MapPlace::coordinateOf({0, std::max(from.y, 0.0)}).latitude;
  CGFloat top = std::max(0.0, shown_.pointOf({90, 0}, size).y);
  CGFloat bottom = std::min(size.height, shown_.pointOf({-90, 0}, size).y);
  for (double i = std::ceil((from.x * 360 - 180) / step); i * step <= to.x * 360 - 180; ++i) {
    CGFloat x = size.width / 2 + ((i * step + 180) / 360 - shown_.centre.x) * shown_.width;
    (std::remainder(i * step, 360) ? line : chief)->setFill();
    CGContextFillRect(context, {{std::round(x), top}, {1, bottom - top}});
  }
  for (double i = std::ceil(south / step); i * step <= north; ++i) {
    (i ? line : chief)->setFill();
    CGContextFillRect(context, {{0, std::round(shown_.pointOf({i * step, 0}, size).y)}, {size.width, 1}});
  }
}
