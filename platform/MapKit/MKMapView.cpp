/*
 * Moves a viewport over the earth and draws a grid of latitudes and longitudes as the ground.
 * targetViewport_ is where the map is heading and shownViewport_ is what is drawn; they can differ
 * while displayLink_ animates from one to the other. Code moves the map through moveTo, while
 * gestures set both viewports directly. beginRegionChange and finishRegionChange enclose each
 * change and notify the delegate once at either end. requestedRegion_ keeps the region set by
 * code, to be fitted again when the size changes, until the user moves the map.
 */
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
// Notifies the map when a finger touches it, and when the last finger has left.
class MapDragRecognizer : public UIPanGestureRecognizer {
  OBJECT(MapDragRecognizer, UIPanGestureRecognizer)
 protected:
  void touchesBegan() override {
    if (auto map = as<MKMapView>(view())) map->interruptAnimation();
    super::touchesBegan();
  }
  void reset() override {
    super::reset();
    // Also needed if the touch never became a drag: it may have interrupted an animation whose
    // region change is still open. If the drag has started a glide, the end of that animation
    // finishes the change instead.
    if (auto map = as<MKMapView>(view())) map->finishRegionChangeUnlessAnimated();
  }
};
IMPLEMENT(MapDragRecognizer)

// Recognizes a pinch even if the second finger is added while the first one is already dragging the map.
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
  dragRecognizer_ = make<MapDragRecognizer>(Object(this), "drag:");
  pinchRecognizer_ = make<MapPinchRecognizer>(Object(this), "pinch:");
  for (const Ref<UIGestureRecognizer>& each :
       {Ref<UIGestureRecognizer>(dragRecognizer_), Ref<UIGestureRecognizer>(pinchRecognizer_),
        Ref<UIGestureRecognizer>(make<UITapGestureRecognizer>(Object(this), "tap:"))}) {
    // The map decides below which touches the recognizers get and which of them may work together.
    each->setDelegate(this);
    addGestureRecognizer(each);
  }
  setShownViewport(targetViewport_ = MapViewport().limitedTo(bounds().size));
}
void MKMapView::dealloc() {
  setShowsUserLocation(false);
  stopAnimation();
  super::dealloc();
}
void MKMapView::didMoveToWindow() {
  super::didMoveToWindow();
  // stopAnimation returns true only if an animation was running, so the map jumps to the target
  // and notifies the delegate just in that case.
  if (!window() && stopAnimation()) finishRegionChange(true);  // the rest of the animation would be invisible
}

// ---- regions

MKCoordinateRegion MKMapView::region() const {
  // Without a size no viewport can be fitted, so the region that was set is returned as it is.
  // During an animation the result is the destination, not what is visible.
  return !hasSize() && requestedRegion_ ? *requestedRegion_ : targetViewport_.region(bounds().size);
}
void MKMapView::setRegion(MKCoordinateRegion region) { setRegionAnimated(region, false); }

static void throwIfInvalid(const MKCoordinateRegion& region) {
  auto& [latitude, longitude] = region.span;
  // The negated comparisons also reject NaN, which `latitude < 0` would let through.
  if (!CLLocationCoordinate2DIsValid(region.center) || !(latitude >= 0) || !(longitude >= 0))
    throw NSException(NSInvalidArgumentException, "Invalid Region");
}
void MKMapView::setRegionAnimated(MKCoordinateRegion region, bool animated) {
  throwIfInvalid(region);
  // Stored even if there is no size yet. The first layout then applies it.
  requestedRegion_ = region;
  if (hasSize()) moveTo(MapViewport::showing(region, bounds().size), animated);
}
MKCoordinateRegion MKMapView::regionThatFits(MKCoordinateRegion region) const {
  throwIfInvalid(region);
  // Converting to a viewport and back gives the region that the map would really show at its
  // current size.
  return hasSize() ? MapViewport::showing(region, bounds().size).region(bounds().size) : region;
}

CLLocationCoordinate2D MKMapView::centerCoordinate() const { return region().center; }
void MKMapView::setCenterCoordinate(CLLocationCoordinate2D coordinate) {
  setCenterCoordinateAnimated(coordinate, false);
}
void MKMapView::setCenterCoordinateAnimated(CLLocationCoordinate2D coordinate, bool animated) {
  auto to = region();
  to.center = coordinate;
  throwIfInvalid(to);
  // Otherwise the next resize would bring back the old centre. The requested span is kept.
  if (requestedRegion_) requestedRegion_->center = coordinate;
  if (hasSize())
    moveTo(MapViewport{MapViewport::project(coordinate), targetViewport_.width}.limitedTo(bounds().size), animated);
}

// Uses the target, so during an animation the result is the point where the coordinate will end
// up.
CGPoint MKMapView::convertCoordinateToPointToView(CLLocationCoordinate2D coordinate, const Ref<UIView>& view) const {
  return convertPointToView(targetViewport_.pointInView(coordinate, bounds().size), view);
}
CLLocationCoordinate2D MKMapView::convertPointToCoordinateFromView(CGPoint point, const Ref<UIView>& view) const {
  return MapViewport::coordinateOf(targetViewport_.pointOnEarth(convertPointFromView(point, view), bounds().size));
}

// ---- moving

void MKMapView::setShownViewport(const MapViewport& viewport) {
  shownViewport_ = viewport;
  setNeedsDisplay();
  // Layout updates the annotation views, which have to follow the ground.
  setNeedsLayout();
}
void MKMapView::beginRegionChange(bool animated) {
  // A change that is already open goes on, so a drag that turns into a pinch or a glide is
  // announced once.
  if (std::exchange(isRegionChanging_, true)) return;
  if (auto listener = delegate()) listener->mapViewRegionWillChangeAnimated(this, animated);
}
void MKMapView::finishRegionChange(bool animated) {
  setShownViewport(targetViewport_);
  // The flag is cleared before the delegate is called, so that the delegate can move the map again
  // and open a new change.
  if (!std::exchange(isRegionChanging_, false)) return;
  if (auto listener = delegate()) listener->mapViewRegionDidChangeAnimated(this, animated);
}
bool MKMapView::stopAnimation() {
  // displayLink_ is null whenever no animation runs; other methods test it for that.
  auto frames = std::exchange(displayLink_, nullptr);
  if (frames) frames->invalidate();
  return bool(frames);
}

void MKMapView::moveTo(const MapViewport& viewport, bool animated) {
  constexpr double seconds = 0.35;
  // The delegate may release the map while it is being notified.
  KeepAlive alive(this);
  animated = animated && window() && UIView::areAnimationsEnabled();
  // An interrupted animation doesn't finish its region change. The new movement continues it.
  stopAnimation();
  beginRegionChange(animated);
  if (animated) return animateTo(viewport, seconds);
  // Set only after beginRegionChange, so that the delegate still finds the old region when it is
  // told of the coming change.
  targetViewport_ = viewport;
  finishRegionChange(false);
}
void MKMapView::animateTo(const MapViewport& viewport, double seconds) {
  // Starting from what is visible avoids a jump if another animation was stopped halfway.
  startViewport_ = shownViewport_;
  targetViewport_ = viewport;
  animationStart_ = CACurrentMediaTime();
  animationDuration_ = seconds;
  displayLink_ = CADisplayLink::displayLinkWithTargetSelector(this, "advanceAnimation");
  // The common modes keep the frames coming while the run loop tracks touches.
  displayLink_->addToRunLoopForMode(NSRunLoop::mainRunLoop(), NSRunLoopCommonModes);
}
void MKMapView::advanceAnimation() {
  KeepAlive alive(this);
  double remaining = std::max(0.0, 1 - (CACurrentMediaTime() - animationStart_) / animationDuration_);
  // The movement slows down towards its end: after half of the time, `remaining` is 0.5 and 1 -
  // 0.125 = 87.5% of the way is done. At the end it is exactly 0, which the next line relies on.
  setShownViewport(startViewport_.interpolatedTo(targetViewport_, 1 - remaining * remaining * remaining));
  if (!remaining && stopAnimation()) finishRegionChange(true);
}

// A callout that was completely visible stays visible.
void MKMapView::updateViewportAfterResize() {
  // Must be measured with the old viewport and the old size, before both are replaced below.
  auto calloutOffset = offsetToShowCallout(targetViewport_, laidOutSize_);
  bool wasCalloutVisible = std::hypot(calloutOffset.x, calloutOffset.y) < 1, isFirstLayout = laidOutSize_ == CGSize();
  laidOutSize_ = bounds().size;
  // Fitting the requested region anew, rather than the current viewport, keeps repeated resizes
  // from adding up their adjustments.
  targetViewport_ = requestedRegion_ ? MapViewport::showing(*requestedRegion_, laidOutSize_)
                                     : targetViewport_.limitedTo(laidOutSize_);
  if (wasCalloutVisible || isFirstLayout)
    targetViewport_ =
        targetViewport_.movedBy(offsetToShowCallout(targetViewport_, laidOutSize_)).limitedTo(laidOutSize_);
  // A running animation reads targetViewport_ in each frame and so heads for the new target by
  // itself.
  if (!displayLink_) setShownViewport(targetViewport_);
}

// ---- touches and the wheel

void MKMapView::interruptAnimation() {
  if (!stopAnimation()) return;
  // The map stays where the finger caught it. The region change remains open until the touches
  // end, and the requested region is dropped so that a resize doesn't bring it back.
  targetViewport_ = shownViewport_;
  requestedRegion_.reset();
}
void MKMapView::finishRegionChangeUnlessAnimated() {
  if (!displayLink_) finishRegionChange(false);
}
void MKMapView::drag(const Ref<UIPanGestureRecognizer>& pan) {
  auto offset = pan->translationInView(this);
  // Resetting the translation makes each call receive just the movement since the last one.
  pan->setTranslationInView({}, this);
  if (pan->state() == UIGestureRecognizerStateBegan)
    return beginRegionChange(false);  // the movement so far only served to distinguish a drag from a tap
  if (pan->state() == UIGestureRecognizerStateChanged) {
    requestedRegion_.reset();
    stopAnimation();
    beginRegionChange(false);
    setShownViewport(targetViewport_ = shownViewport_.movedBy(offset).limitedTo(bounds().size));
  }
  if (pan->state() != UIGestureRecognizerStateEnded) return;
  // The map glides on with the finger's speed.
  constexpr double seconds = 0.9, slow = 50;
  auto speed = pan->velocityInView(this);
  // After a slow release there is no glide, and the recognizer's reset finishes the region change.
  if (std::hypot(speed.x, speed.y) < slow) return;
  // The animation's cubic curve starts at three times its average speed. A third of speed *
  // seconds is thus the distance at which the glide begins as fast as the finger: 600 points per
  // second lead to 180 points in 0.9 seconds.
  animateTo(shownViewport_.movedBy({speed.x * seconds / 3, speed.y * seconds / 3}).limitedTo(bounds().size), seconds);
}
void MKMapView::pinch(const Ref<UIPinchGestureRecognizer>& pinch) {
  // The scale is relative to the start of the gesture, so the quotient of two values gives one
  // step: from 1.2 to 1.5 the map is zoomed by 1.25. It is stored before the state is checked, so
  // that the first change has a value to compare with.
  auto before = std::exchange(lastPinchScale_, pinch->scale());
  if (pinch->state() == UIGestureRecognizerStateBegan) return beginRegionChange(false);
  if (pinch->state() != UIGestureRecognizerStateChanged) return;
  requestedRegion_.reset();
  stopAnimation();
  beginRegionChange(false);
  setShownViewport(targetViewport_ =
                       shownViewport_.zoomedBy(lastPinchScale_ / before, pinch->locationInView(this), bounds().size));
}
bool MKMapView::scrollByWheel(CGPoint offset) {
  WheelPinch::shared().pinchByWheel({Touches::wheelPosition(), offset, true});
  return true;
}

// Walks up from the touched view until it meets a callout, the map or the top of the hierarchy.
static bool liesInCallout(Ref<UIView> view) {
  while (view && !is<MKCalloutView>(view) && !is<MKMapView>(view)) view = view->superview();
  return is<MKCalloutView>(view);
}
bool MKMapView::gestureRecognizerShouldReceiveTouch(Recognizer recognizer, const Ref<UITouch>& touch) {
  // A tap in a callout is left to the callout, but a drag or pinch may start there.
  return !is<UITapGestureRecognizer>(recognizer) || !liesInCallout(touch->view());
}
bool MKMapView::gestureRecognizerShouldRecognizeSimultaneouslyWithGestureRecognizer(Recognizer one, Recognizer other) {
  auto movesMap = [&](Recognizer each) { return each == dragRecognizer_ || each == pinchRecognizer_; };
  return movesMap(one) && movesMap(other);
}

// ---- drawing the ground

void MKMapView::layoutSubviews() {
  super::layoutSubviews();
  if (!hasSize()) return;
  // Done before the annotation views are updated, so that they get the viewport for the new size.
  if (laidOutSize_ != bounds().size) updateViewportAfterResize();
  updateAnnotationViews();
  // hasLoaded_ is set only once the map is in a window, since `||` skips the exchange before that.
  if (!window() || std::exchange(hasLoaded_, true)) return;
  // The delay of 0 defers the notifications to the run loop, so the delegate isn't called in the
  // middle of a layout.
  performSelectorWithObjectAfterDelay(this, "notifyLoaded", nullptr, 0);
}
void MKMapView::notifyLoaded() {
  KeepAlive alive(this);
  auto notify = [&](auto notification) {
    // The delegate is fetched for each notification, as an earlier one may have replaced or
    // removed it.
    if (auto listener = delegate()) notification(*listener);
  };
  notify([&](auto& listener) { listener.mapViewWillStartLoadingMap(this); });
  notify([&](auto& listener) { listener.mapViewDidFinishLoadingMap(this); });
  notify([&](auto& listener) { listener.mapViewWillStartRenderingMap(this); });
  notify([&](auto& listener) { listener.mapViewDidFinishRenderingMapFullyRendered(this, true); });
}

// Returns the smallest step between grid lines, in degrees, that leaves enough space between them.
static double stepBetweenLines(CGFloat pointsPerDegree) {
  constexpr CGFloat minDistance = 70;
  double step = 30;
  // The candidates decrease, so the last one that fits is the smallest. With 20 points per degree,
  // 5 degrees take 100 points and 2 only 40, so the step is 5. With 1000, the loop below gets to
  // 0.1. If none fits, 30 remains.
  for (double candidate : {15.0, 10.0, 5.0, 2.0, 1.0})
    if (candidate * pointsPerDegree >= minDistance) step = candidate;
  for (double tenth = 0.1; tenth > 1e-7; tenth /= 10)
    for (double candidate : {5.0, 2.0, 1.0})
      if (candidate * tenth * pointsPerDegree >= minDistance) step = candidate * tenth;
  return step;
}
void MKMapView::drawRect(CGRect) {
  auto context = UIGraphicsGetCurrentContext();
  auto size = bounds().size;
  if (!hasSize()) return;
  UIColor::colorWithRedGreenBlueAlpha(0.90, 0.89, 0.86, 1)->setFill();
  CGContextFillRect(context, bounds());
  auto line = UIColor::colorWithRedGreenBlueAlpha(0.78, 0.77, 0.73, 1);
  auto mainLine = UIColor::colorWithRedGreenBlueAlpha(0.62, 0.61, 0.58, 1);  // for the equator and the prime meridian
  auto from = shownViewport_.pointOnEarth({0, 0}, size),
       to = shownViewport_.pointOnEarth({size.width, size.height}, size);
  double step = stepBetweenLines(shownViewport_.width / 360);
  // The view may reach beyond the earth, whose y runs from 0 in the north to 1 in the south, so
  // both ends are clamped.
  double south = MapViewport::coordinateOf({0, std::min(to.y, 1.0)}).latitude;
  double north = MapViewport::coordinateOf({0, std::max(from.y, 0.0)}).latitude;
  // The meridians end at the poles if the view extends past them.
  CGFloat top = std::max(0.0, shownViewport_.pointInView({90, 0}, size).y);
  CGFloat bottom = std::min(size.height, shownViewport_.pointInView({-90, 0}, size).y);
  // Counting whole steps avoids the rounding errors of repeated addition. The longitude may pass
  // 180 degrees where the view crosses the date line; the remainder by 360 still recognizes the
  // prime meridian there.
  for (double i = std::ceil((from.x * 360 - 180) / step); i * step <= to.x * 360 - 180; ++i) {
    // With a view 400 wide, a viewport width of 720 and a centre at 0.5, longitude 30 is at 200 +
    // (210 / 360 - 0.5) * 720 = 260.
    CGFloat x = size.width / 2 + ((i * step + 180) / 360 - shownViewport_.centre.x) * shownViewport_.width;
    (std::remainder(i * step, 360) ? line : mainLine)->setFill();
    CGContextFillRect(context, {{std::round(x), top}, {1, bottom - top}});
  }
  // Here `i` is 0 just for the equator, as latitudes don't repeat.
  for (double i = std::ceil(south / step); i * step <= north; ++i) {
    (i ? line : mainLine)->setFill();
    CGContextFillRect(context, {{0, std::round(shownViewport_.pointInView({i * step, 0}, size).y)}, {size.width, 1}});
  }
}
