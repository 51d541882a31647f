// The annotations of a map, their views, and the user's location.
#include <algorithm>
#include <cmath>

#include "platform/MapKit/MKMapView.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/Runtime/Log.h"

// ---- annotations

Array MKMapView::annotations() const {
  std::vector<Object> result;
  for (auto& entry : entries_) result.push_back(entry.annotation);
  return make<NSArray>(std::move(result));
}
// The result points into `entries_`, so adding or erasing an entry can invalidate it. Look the
// annotation up again after anything that may run delegate code.
MKMapView::AnnotationEntry* MKMapView::entryFor(const Object& annotation) {
  auto at = std::find_if(entries_.begin(), entries_.end(), [&](auto& entry) { return entry.annotation == annotation; });
  return at == entries_.end() ? nullptr : &*at;
}
void MKMapView::addEntry(const Object& annotation) {
  if (entryFor(annotation)) return;
  // An entry without valid coordinates is still kept and listed in annotations().
  // updateAnnotationViews() passes over it until its coordinates are valid.
  if (!CLLocationCoordinate2DIsValid(coordinateOfAnnotation(annotation)))
    logLine("an annotation without valid coordinates isn't shown: " + annotation->description()->utf8());
  entries_.push_back({annotation, nullptr, false});
}
void MKMapView::addAnnotations(const Array& annotations) {
  change("annotations", [&] {
    for (auto& annotation : annotations) addEntry(annotation);
  });
  setNeedsLayout();
}
void MKMapView::removeAnnotations(const Array& annotations) {
  KeepAlive alive(this);
  auto removed = annotations->copied();  // the delegate may change the caller's array meanwhile
  // Deselecting comes first because it finds the view through the entry. With the entry gone, the
  // callout wouldn't be hidden and the delegate wouldn't hear of the deselection.
  for (auto& annotation : removed) deselectAnnotationAnimated(annotation, false);
  change("annotations", [&] {
    for (auto& annotation : removed) removeEntry(annotation);
  });
}
void MKMapView::removeEntry(const Object& annotation) {
  auto entry = entryFor(annotation);
  if (!entry) return;
  // Erasing moves later entries into this slot, so the entry is copied while its view is still
  // needed for recycling.
  auto removed = *entry;
  entries_.erase(entries_.begin() + (entry - entries_.data()));
  recycleView(removed);
}
void MKMapView::recycleView(AnnotationEntry& entry) {
  auto view = std::exchange(entry.view, nullptr);
  if (!view) return;
  view->removeFromSuperview();
  // Views are pooled under their identifier, from where
  // dequeueReusableAnnotationViewWithIdentifier() takes the one added last. A view without an
  // identifier isn't kept for reuse.
  if (auto identifier = view->reuseIdentifier()) reusableViews_[identifier->utf8()].push_back(view);
}

// ---- their views

Ref<MKMapViewDelegate> MKMapView::delegate() const { return delegate_; }
void MKMapView::setDelegate(Ref<MKMapViewDelegate> delegate) {
  write<0>(delegate_, Weak<MKMapViewDelegate>(delegate), "delegate");
  if (!delegate) return;
  // A selected view that is about to be replaced has to lose its selection and callout before it
  // goes into the pool. The new delegate is already set, so it is the one notified.
  if (auto entry = entryFor(selectedAnnotation_); entry && entry->wasCreatedWithoutDelegate)
    deselectAnnotationAnimated(selectedAnnotation_, false);
  for (auto& entry : entries_)
    if (std::exchange(entry.wasCreatedWithoutDelegate, false)) recycleView(entry);
  setNeedsLayout();
}

Ref<MKAnnotationView> MKMapView::viewForAnnotation(const Object& annotation) const {
  auto entry = const_cast<MKMapView*>(this)->entryFor(annotation);
  return entry ? entry->view : nullptr;
}
Ref<MKAnnotationView> MKMapView::dequeueReusableAnnotationViewWithIdentifier(const String& identifier) {
  if (!identifier) return {};
  auto& reusable = reusableViews_[identifier->utf8()];
  if (reusable.empty()) return {};
  auto view = reusable.back();
  reusable.pop_back();
  view->prepareForReuse();
  return view;
}
// The delegate's view takes precedence. Without one, the user's location gets its own kind of
// view, and other annotations get a pin, taken from the pool if one is there.
Ref<MKAnnotationView> MKMapView::createAnnotationView(const Object& annotation) {
  auto listener = delegate();
  if (auto view = listener ? listener->mapViewViewForAnnotation(this, annotation) : nullptr) return view;
  if (annotation == userLocation_) return make<UserLocationView>(annotation, nullptr);
  constexpr char defaultIdentifier[] = "MKPinAnnotationView";
  auto view = dequeueReusableAnnotationViewWithIdentifier(defaultIdentifier);
  if (!view) view = make<MKPinAnnotationView>(annotation, defaultIdentifier);
  view->setCanShowCallout(true);
  return view;
}
// Adds the views of annotations. The delegate, which provides them, may add and remove annotations meanwhile, so each
// annotation is looked up again.
void MKMapView::addAnnotationViews(const std::vector<Object>& annotations) {
  KeepAlive alive(this);
  auto added = make<NSMutableArray>();
  for (auto& annotation : annotations) {
    auto view = entryFor(annotation) ? createAnnotationView(annotation) : nullptr;
    // Creating the view may have run delegate code that changed `entries_`, so an entry found
    // before that call can't be used here.
    auto entry = entryFor(annotation);
    // The delegate may have removed the annotation, or selected it, which already gave it a view.
    // The view just created is then dropped.
    if (!view || !entry || entry->view) continue;
    // A view from the pool may still belong to the annotation it showed before.
    if (view->annotation() != annotation) view->setAnnotation(annotation);
    entry->view = view;
    // This marks views for replacement by setDelegate(). A standard view that is used because the
    // delegate returned null isn't marked, and stays.
    entry->wasCreatedWithoutDelegate = !delegate();
    view->setAutoresizingMask(UIViewAutoresizingNone);  // the view keeps its size when the map is resized
    positionView(*entry, shownViewport_.pointInView(coordinateOfAnnotation(annotation), bounds().size));
    addSubview(view);
    added->addObject(view);
  }
  auto listener = delegate();
  if (listener && added->count()) listener->mapViewDidAddAnnotationViews(this, added);
}
void MKMapView::positionView(const AnnotationEntry& entry, CGPoint position) {
  auto offset = entry.view->centerOffset();
  auto size = entry.view->bounds().size;
  // The corner is rounded, not the centre, so that views with odd sizes also start at whole
  // points. With a width of 25 and a position of 100.3, the corner goes from 87.8 to 88, and the
  // centre to 100.5.
  CGPoint corner{std::round(position.x + offset.x - size.width / 2),
                 std::round(position.y + offset.y - size.height / 2)};
  UIView::performWithoutAnimation([&] {
    entry.view->setCenter({corner.x + size.width / 2, corner.y + size.height / 2});
  });
}
void MKMapView::updateAnnotationViews() {
  constexpr CGFloat margin = 60;
  // Annotations up to 60 points outside the map get a view too, so it exists before it scrolls
  // into sight. Existing views are moved at any distance, and aren't removed here.
  auto areaWithMargin = CGRectInset(bounds(), -margin, -margin);
  // The annotations are collected first because creating views calls the delegate, which may
  // change `entries_` and so break the loop over it.
  std::vector<std::pair<CGFloat, Object>> annotationsWithoutView;
  for (auto& entry : entries_) {
    auto coordinate = coordinateOfAnnotation(entry.annotation);
    if (!CLLocationCoordinate2DIsValid(coordinate)) continue;
    auto position = shownViewport_.pointInView(coordinate, bounds().size);
    if (entry.view)
      positionView(entry, position);
    else if (CGRectContainsPoint(areaWithMargin, position))
      annotationsWithoutView.emplace_back(position.y, entry.annotation);
  }
  if (annotationsWithoutView.empty()) return;
  std::stable_sort(annotationsWithoutView.begin(), annotationsWithoutView.end(),
                   [](auto& a, auto& b) { return a.first < b.first; });
  std::vector<Object> annotations;  // sorted from north to south, so views further south are in front
  for (auto& each : annotationsWithoutView) annotations.push_back(each.second);
  addAnnotationViews(annotations);
}

// ---- selection

Array MKMapView::selectedAnnotations() const {
  return selectedAnnotation_ ? arrayOf(selectedAnnotation_) : make<NSArray>();
}

void MKMapView::selectAnnotationAnimated(const Object& annotation, bool animated) {
  bool isShown = entryFor(annotation) && CLLocationCoordinate2DIsValid(coordinateOfAnnotation(annotation));
  if (!isShown || annotation == selectedAnnotation_) return;
  KeepAlive alive(this);
  // The parameter may refer to an element of `entries_`, as it does when tap() calls this. The
  // copy stays valid if the delegate changes the entries.
  Object selected = annotation;
  if (selectedAnnotation_) deselectAnnotationAnimated(selectedAnnotation_, animated);
  // An annotation that is far outside the visible area has no view yet.
  if (!viewForAnnotation(selected)) addAnnotationViews({selected});
  auto view = viewForAnnotation(selected);
  // The delegate calls above may have removed the annotation or selected another one. That later
  // selection then wins.
  if (!view || selectedAnnotation_) return;
  selectedAnnotation_ = selected;
  bringSubviewToFront(view);
  view->setSelectedAnimated(true, animated);
  if (selectedAnnotation_ == selected) view->showCallout(animated);
  if (selectedAnnotation_ == selected && hasSize()) {
    // The offset is based on where a running animation will end, not on what is shown at the
    // moment, so the callout fits once the map has come to rest.
    auto offset = offsetToShowCallout(targetViewport_, bounds().size);
    if (offset.x || offset.y) moveTo(targetViewport_.movedBy(offset).limitedTo(bounds().size), true);
  }
  if (auto listener = selectedAnnotation_ == selected ? delegate() : nullptr)
    listener->mapViewDidSelectAnnotationView(this, view);
}
void MKMapView::deselectAnnotationAnimated(const Object& annotation, bool animated) {
  if (!annotation || annotation != selectedAnnotation_) return;
  KeepAlive alive(this);
  // `annotation` may be a reference to `selectedAnnotation_` itself, and is null after this line.
  // So the view is looked up with the old value that the exchange returns.
  auto view = viewForAnnotation(std::exchange(selectedAnnotation_, nullptr));
  if (!view) return;
  view->setSelectedAnimated(false, animated);
  view->hideCallout(animated);
  if (auto listener = delegate()) listener->mapViewDidDeselectAnnotationView(this, view);
}
void MKMapView::tap(const Ref<UITapGestureRecognizer>& tap) {
  // The touch may hit a view inside an annotation view, so the search climbs to the nearest
  // annotation view. If it reaches the map, the tap was on the ground.
  auto view = hitTestWithEvent(tap->locationInView(this), nullptr);
  while (view && view != this && !is<MKAnnotationView>(view)) view = view->superview();
  auto at =
      std::find_if(entries_.begin(), entries_.end(), [&](auto& entry) { return entry.view && entry.view == view; });
  // Tapping the selected annotation again changes nothing, because selectAnnotationAnimated()
  // returns early for it.
  if (at != entries_.end())
    selectAnnotationAnimated(at->annotation, true);
  else if (selectedAnnotation_)
    deselectAnnotationAnimated(selectedAnnotation_, true);
}

// Returns how far the map must move so that the open callout doesn't reach beyond its edges. `size` is that of the map.
CGPoint MKMapView::offsetToShowCallout(const MapViewport& viewport, CGSize size) const {
  constexpr CGFloat margin = 6;
  auto view = viewForAnnotation(selectedAnnotation_);
  auto callout = view ? view->calloutFrame() : CGRect();
  if (CGRectIsEmpty(callout)) return {};
  auto at = viewport.pointInView(coordinateOfAnnotation(selectedAnnotation_), size);
  // The callout's frame is relative to the annotation view, so it is shifted by that view's top
  // left corner, calculated as in positionView() but without rounding.
  callout = CGRectOffset(callout, at.x + view->centerOffset().x - view->bounds().size.width / 2,
                         at.y + view->centerOffset().y - view->bounds().size.height / 2);
  // For a length of 320, a callout from 250 to 340 gives -26, which puts its end at 314. One from
  // 20 to 400 can't fit, so it gives -14 and its start stops at the margin.
  auto overhang = [](CGFloat from, CGFloat to, CGFloat length) {
    return from < margin ? margin - from : std::min(0.0, std::max(length - margin - to, margin - from));
  };
  return {overhang(CGRectGetMinX(callout), CGRectGetMaxX(callout), size.width),
          overhang(CGRectGetMinY(callout), CGRectGetMaxY(callout), size.height)};
}

// ---- the user's location

Ref<MKUserLocation> MKMapView::userLocation() const { return userLocation_; }
bool MKMapView::showsUserLocation() const { return bool(locationManager_); }
void MKMapView::setShowsUserLocation(bool shows) {
  if (shows == showsUserLocation()) return;
  if (shows) {
    change("showsUserLocation", [&] { locationManager_ = make<CLLocationManager>(); });
    locationManager_->setDelegate(this);
    if (auto listener = delegate()) listener->mapViewWillStartLocatingUser(this);
    // The delegate may have turned the location off again in the call above, which clears the
    // manager.
    if (locationManager_) locationManager_->startUpdatingLocation();
    return;
  }
  locationManager_->stopUpdatingLocation();
  change("showsUserLocation", [&] { locationManager_ = nullptr; });
  removeAnnotation(userLocation_);
  if (auto listener = delegate()) listener->mapViewDidStopLocatingUser(this);
}
void MKMapView::locationManagerDidUpdateToLocationFromLocation(Manager, const Ref<CLLocation>& to,
                                                               const Ref<CLLocation>&) {
  KeepAlive alive(this);
  userLocation_->setLocation(to);
  // From the second update on, the annotation is usually there already and isn't added twice, but
  // the call still requests the layout that moves its view.
  addAnnotation(userLocation_);
  if (auto listener = delegate()) listener->mapViewDidUpdateUserLocation(this, userLocation_);
}
void MKMapView::locationManagerDidFailWithError(Manager, const Ref<NSError>& error) {
  if (auto listener = delegate()) listener->mapViewDidFailToLocateUserWithError(this, error);
}
