#include "framework/Classes/UI/Public/Map/QWMapCollectionViewController.h"

#include "framework/Classes/Foundation/Private/QWResourceManager+UIUpdate.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIColor+QWUIColorAdditions.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"
#include "framework/Classes/UI/Public/Map/QWAnnotationView.h"
#include "framework/Classes/UI/Public/Map/QWMapAnnotationController.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Runtime/KeepAlive.h"

IMPLEMENT(QWMapCollectionViewController)

// ---- creation

void QWMapCollectionViewController::init(const Array& annotations, CLLocationCoordinate2D centre) {
  super::init();
  auto collection = make<QWArrayCollection>();
  collection->addObjectsFromArray(annotations);
  setObjectController(make<QWCollectionController>(collection));
  centerCoordinate_ = centre;
}
static Ref<QWCollectionCellControllerFactory> createPinFactory() {
  auto factory = QWCollectionCellControllerFactory::factory();
  factory->addItemForObjectOfClassWithControllerCreationBlock(NSObject::theClass(), [](auto&, auto&) {
    auto controller = make<QWMapAnnotationController>();
    controller->setSetupBlock([](auto& mark, auto& view) { view->setAnnotation(mark->value()); });
    return controller;
  });
  return factory;
}
void QWMapCollectionViewController::postInit() {
  super::postInit();
  setZoomStrategy(QWMapZoomStrategyEnclosing);
  setSelectionStrategy(QWMapSelectionStrategySelectSingle);
  setSmartZoomMinimumNumberOfAnnotations(3);
  setSmartZoomDefaultRadius(1000);
  setIncludeUserLocationWhenZooming(true);
  if (!controllerFactory()) setControllerFactory(createPinFactory());
}

// ---- the view

void QWMapCollectionViewController::viewDidLoad() {
  view()->setBackgroundColor(colorWithRGBValue(0xC1BFBB));
  if (!mapView()) {
    setMapView(make<QWMapView>(view()->bounds()));
    constexpr int64_t flexibleInAllDirections = 63;
    mapView()->setAutoresizingMask(UIViewAutoresizing(flexibleInAllDirections));
    view()->addSubview(mapView());
  }
  mapView()->setDelegate(this);
  super::viewDidLoad();
}
void QWMapCollectionViewController::viewDidUnload() {
  super::viewDidUnload();
  setMapView(nullptr);
}
void QWMapCollectionViewController::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  mapView()->setDelegate(this);
  mapView()->setFrame(view()->bounds());
  if (!mapViewHasBeenReloaded()) {
    setMapViewHasBeenReloaded(true);
    reload();
  }
  updateVisibleViewsRotation();
  for (uint64_t s = 0; s < numberOfSections(); ++s) fetchMoreIfNeededFromIndexPath(pathAt(0, int64_t(s)));
}
// Excludes the areas behind transparent bars, which would hide annotations.
void QWMapCollectionViewController::viewDidLayoutSubviews() {
  super::viewDidLayoutSubviews();
  if (mapView() && mapView()->superview() == view())
    mapView()->setFrame(UIEdgeInsetsInsetRect(view()->bounds(), navigationControllerTransparencyInsets()));
}
void QWMapCollectionViewController::viewWillDisappear(bool animated) {
  super::viewWillDisappear(animated);
  mapView()->setDelegate(nullptr);
}
bool QWMapCollectionViewController::isOnScreen() const { return isViewLoaded() && view()->superview(); }

// Called when the language or a style sheet has changed. The map then reloads the next time it appears. If it is
// visible, the base class makes it disappear and appear again.
static void reloadOnNextAppearance(UIViewController& controller) {
  static_cast<QWMapCollectionViewController&>(controller).setMapViewHasBeenReloaded(false);
  resourceManagerReloadUI.callSuper<QWMapCollectionViewController>(controller);
}
[[maybe_unused]] static const bool extended =
    QWMapCollectionViewController::theClass().extend({operation<reloadOnNextAppearance>("resourceManagerReloadUI")});

// ---- annotations

Array QWMapCollectionViewController::annotations() const { return objectsForSection(0); }
void QWMapCollectionViewController::setAnnotations(Array annotations) {
  auto objects = as<QWCollectionController>(Object(objectController()));
  if (!objects) {
    objects = make<QWCollectionController>(make<QWArrayCollection>());
    setObjectController(objects);
  }
  auto collection = objects->collection();
  collection->removeAllObjects();
  collection->addObjectsFromArray(annotations);
}
void QWMapCollectionViewController::addAnnotations(const Array& annotations) {
  if (mapView()) mapView()->addAnnotations(annotations);
}

Array QWMapCollectionViewController::visibleIndexPaths() const {
  auto paths = make<NSMutableArray>();
  for (int64_t row = 0, count = int64_t(numberOfObjectsForSection(0)); row < count; ++row)
    paths->addObject(pathAt(row, 0));
  return paths;
}
Ref<UIView> QWMapCollectionViewController::viewAtIndexPath(const IndexPath& path) {
  auto annotation = path ? objectAtIndexPath(path) : nullptr;
  return annotation && mapView() ? mapView()->viewForAnnotation(annotation) : nullptr;
}
Ref<UIView> QWMapCollectionViewController::dequeueReusableViewWithIdentifierForIndexPath(const String& identifier,
                                                                                         const IndexPath&) {
  return mapView()->dequeueReusableAnnotationViewWithIdentifier(identifier);
}

static Array objectsInFirstSection(const Array& objects, const Array& paths) {
  auto found = make<NSMutableArray>();
  for (size_t i = 0; i < objects->count(); ++i)
    if (!as<NSIndexPath>(paths[i])->section()) found->addObject(objects[i]);
  return found;
}
void QWMapCollectionViewController::didReload() {
  if (!isViewDisplayed()) return setMapViewHasBeenReloaded(false);
  bool animated = state() == QWViewControllerStateDidAppear;
  auto map = mapView();
  auto selected = map->selectedAnnotations();
  for (auto& annotation : selected) map->deselectAnnotationAnimated(annotation, animated);
  setAnnotationToSelect(nullptr);
  auto oldAnnotations = as<NSMutableArray>(map->annotations()->mutableCopy());
  oldAnnotations->removeObjectIdenticalTo(map->userLocation());
  map->removeAnnotations(oldAnnotations);
  auto objects = annotations();
  map->addAnnotations(objects);
  if (objects->count()) zoom(animated);
}
void QWMapCollectionViewController::didBeginUpdates() {
  cancelPreviousPerformRequestsWithTarget(this);  // pending zooms and selections are for the previous annotations
}
void QWMapCollectionViewController::didInsertObjectsAtIndexPaths(const Array& objects, const Array& paths) {
  if (!isViewDisplayed()) return setMapViewHasBeenReloaded(false);
  mapView()->addAnnotations(objectsInFirstSection(objects, paths));
  zoom(true);
}
void QWMapCollectionViewController::didRemoveObjectsAtIndexPaths(const Array& objects, const Array& paths) {
  if (!isViewDisplayed()) return setMapViewHasBeenReloaded(false);
  auto removed = objectsInFirstSection(objects, paths);
  for (auto& annotation : removed) mapView()->deselectAnnotationAnimated(annotation, true);
  mapView()->removeAnnotations(removed);
  zoom(true);
}

// Searches the cell controllers first, because requesting all objects from the collection is slower.
int64_t QWMapCollectionViewController::rowOfAnnotation(const Object& annotation) const {
  if (!sectionsToControllers().empty()) {
    auto& controllers = sectionsToControllers().front();
    for (size_t row = 0; row < controllers.size(); ++row)
      if (controllers[row]->value() == annotation) return int64_t(row);
  }
  return indexOfObjectInSection(annotation, 0);
}
Ref<MKAnnotationView> QWMapCollectionViewController::mapViewViewForAnnotation(Map map, const Object& annotation) {
  if (annotation == map->userLocation()) return {};
  auto row = rowOfAnnotation(annotation);
  if (uint64_t(row) == NSNotFound) return {};
  auto createdView = createViewAtIndexPath(pathAt(row, 0));
  auto view = as<MKAnnotationView>(createdView);
  if (createdView && !view) assertionFailure("invalid type for view");
  if (view) return view;

  view = map->dequeueReusableAnnotationViewWithIdentifier("Annotation");
  if (view)
    view->setAnnotation(annotation);
  else
    view = make<MKPinAnnotationView>(annotation, "Annotation");
  view->setCanShowCallout(true);
  return view;
}

// ---- selection

// Finds the index path through the view, because the annotation may have moved in the list. The view of the user's
// location has no index path.
void QWMapCollectionViewController::mapViewDidSelectAnnotationView(Map map, View view) {
  KeepAlive alive(this);
  auto custom = as<QWAnnotationView>(view);
  if (custom && custom->calloutViewControllerCreationBlock() && QWOSVersion()->doubleValue() < 7) {
    auto scrollingMap = as<QWMapView>(map);
    if (scrollingMap) scrollingMap->setAnnotationToSelectAfterScrolling(custom->annotation());
    return mapView()->setCenterCoordinateAnimated(custom->coordinateBelowCallout(), true);
  }
  auto path = indexPathForView(view);
  if (!path) return;
  didSelectViewAtIndexPath(path);
  if (auto block = selectionBlock()) block(this, controllerAtIndexPath(path));
}
void QWMapCollectionViewController::mapViewDidDeselectAnnotationView(Map, View view) {
  KeepAlive alive(this);
  auto path = indexPathForView(view);
  auto controller = path ? controllerAtIndexPath(path) : nullptr;
  if (!controller) return;
  if (auto mark = as<QWMapAnnotationController>(controller)) mark->didDeselect();
  if (auto block = deselectionBlock()) block(this, controller);
}
void QWMapCollectionViewController::mapViewAnnotationViewCalloutAccessoryControlTapped(Map, View view,
                                                                                       const Ref<UIControl>&) {
  if (auto path = indexPathForView(view)) didSelectAccessoryViewAtIndexPath(path);
}
void QWMapCollectionViewController::mapViewDidAddAnnotationViews(Map, const Array& views) {
  KeepAlive alive(this);
  for (auto& view : views) itemDidAppear(cellControllerOf(*as<UIView>(view)));
  if (selectionStrategy() == QWMapSelectionStrategySelectSingle && numberOfObjectsForSection(0) == 1)
    performSelectorWithObjectAfterDelay(this, "selectLastAnnotation", nullptr, 0);
}
void QWMapCollectionViewController::selectLastAnnotation() {
  auto candidates = annotations();
  if (candidates->count() && mapView()) mapView()->selectAnnotationAnimated(candidates->lastObject(), true);
}

Object QWMapCollectionViewController::annotationToSelect() const { return annotationToSelect_; }
void QWMapCollectionViewController::setAnnotationToSelect(Object annotation) {
  auto coordinate = annotation ? coordinateOfAnnotation(annotation) : CLLocationCoordinate2D();
  // A latitude or longitude of 0 stands for a missing location.
  bool hasCoordinate = coordinate.latitude != 0 && coordinate.longitude != 0;
  write<0>(annotationToSelect_, hasCoordinate ? annotation : nullptr, "annotationToSelect");
}
void QWMapCollectionViewController::selectNearestAnnotation(bool animated) {
  auto map = mapView();
  if (!map) return;
  if (annotationToSelect() && map->annotations()->containsObject(annotationToSelect()))
    return map->selectAnnotationAnimated(annotationToSelect(), animated);
  auto nearest = nearestAnnotation();
  if (!nearest) return;
  setNearestAnnotation(nullptr);
  map->selectAnnotationAnimated(nearest, animated);
}
void QWMapCollectionViewController::mapViewRegionDidChangeAnimated(Map map, bool animated) {
  KeepAlive alive(this);
  auto scrollingMap = as<QWMapView>(map);
  if (auto pendingAnnotation = scrollingMap ? scrollingMap->annotationToSelectAfterScrolling() : nullptr)
    mapView()->selectAnnotationAnimated(pendingAnnotation, true);
  selectNearestAnnotation(true);
  if (auto block = didScrollBlock()) block(this, animated);
}
