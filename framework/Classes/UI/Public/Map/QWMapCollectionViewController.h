// Shows the objects of a list as annotations on a map. The map zooms to all of them, or to those that are nearest to a
// location.
//
//   auto map = make<QWMapCollectionViewController>();
//   map->setAnnotations(cinemas);  // any objects with a coordinate, a title and a subtitle
//   map->setSelectionBlock([](auto&, auto& mark) { show(mark->value()); });
//
// Only the first section is shown. Each annotation is a pin unless the factory specifies something else.
#pragma once
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionViewController.h"
#include "framework/Classes/UI/Public/Map/QWMapView.h"

class QWMapCollectionViewController;

// Which annotations the map zooms to: all of them, or the nearest ones. With any other value, it doesn't zoom.
enum QWMapZoomStrategy : int64_t { QWMapZoomStrategyEnclosing = 1, QWMapZoomStrategySmart = 2 };
enum QWMapSelectionStrategy : int64_t { QWMapSelectionStrategySelectSingle = 1 };

using QWMapSelectionBlock = std::function<void(const Ref<QWMapCollectionViewController>& map,
                                               const Ref<QWCollectionCellController>& annotationController)>;
using QWMapScrollBlock = std::function<void(const Ref<QWMapCollectionViewController>& map, bool animated)>;

// Compares the distances of two annotations from `centre`. Returns -1 if `one` is nearer, 1 if `other` is nearer, or 0.
int compareLocations(const Object& one, const Object& other, const CLLocationCoordinate2D& centre);

class QWMapCollectionViewController : public QWCollectionViewController, public MKMapViewDelegate {
  OBJECT(QWMapCollectionViewController, QWCollectionViewController)
  void init(const Array& annotations, CLLocationCoordinate2D centre);
  void postInit() override;

  PROPERTY(Ref<MKMapView>, mapView, setMapView)  // created with the view, unless it was set before
  PROPERTY(bool, mapViewHasBeenReloaded, setMapViewHasBeenReloaded)
  PROPERTY(QWMapScrollBlock, didScrollBlock, setDidScrollBlock)

  // ---- annotations

  ACCESSORS(Array, annotations, setAnnotations)
  void addAnnotations(const Array& annotations);  // adds them to the map only, not to the list

  // ---- the visible region

  ACCESSORS(CLLocationCoordinate2D, centerCoordinate, setCenterCoordinate)  // 0, 0 means none
  void panToCenterCoordinateAnimated(CLLocationCoordinate2D coordinate, bool animated);
  void zoomToCenterCoordinateAnimated(CLLocationCoordinate2D coordinate, bool animated);
  void zoomToCenterCoordinateRadiusAnimated(CLLocationCoordinate2D coordinate, double meters, bool animated);

  PROPERTY(QWMapZoomStrategy, zoomStrategy, setZoomStrategy)
  PROPERTY(bool, includeUserLocationWhenZooming, setIncludeUserLocationWhenZooming)
  PROPERTY(int64_t, smartZoomMinimumNumberOfAnnotations, setSmartZoomMinimumNumberOfAnnotations)
  // The minimum height of the region in metres if there are no annotations.
  PROPERTY(double, smartZoomDefaultRadius, setSmartZoomDefaultRadius)
  // Zooms to the annotations that are on the map, as `zoomStrategy` specifies.
  void zoom(bool animated);
  void zoomOnAnnotationsWithStrategyAnimated(const Array& annotations, QWMapZoomStrategy strategy, bool animated);
  void smartZoomWithAnnotationsAnimated(const Array& annotations, bool animated);
  void zoomToRegionEnclosingAnnotationsAnimated(const Array& annotations, bool animated);
  void animatedZoomToRegionEnclosingAnnotations(const Array& annotations);
  void notAnimatedZoomToRegionEnclosingAnnotations(const Array& annotations);
  OPERATION("animatedZoomToRegionEnclosingAnnotations:", animatedZoomToRegionEnclosingAnnotations)
  OPERATION("notAnimatedZoomToRegionEnclosingAnnotations:", notAnimatedZoomToRegionEnclosingAnnotations)

  // ---- selection

  PROPERTY(QWMapSelectionStrategy, selectionStrategy, setSelectionStrategy)
  PROPERTY(QWMapSelectionBlock, selectionBlock, setSelectionBlock)
  PROPERTY(QWMapSelectionBlock, deselectionBlock, setDeselectionBlock)
  ACCESSORS(Object, annotationToSelect, setAnnotationToSelect)  // selected after each movement of the map
  PROPERTY(Object, nearestAnnotation, setNearestAnnotation)     // found by the last smart zoom, and selected after it
  void selectNearestAnnotation(bool animated);
  void selectLastAnnotation();
  OPERATION("selectLastAnnotation", selectLastAnnotation)

  // ---- the view

  void viewDidLoad() override;
  void viewDidUnload() override;
  void viewDidLayoutSubviews() override;
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;

  // ---- the list

  Ref<UIView> contentView() const override { return mapView(); }
  Array visibleIndexPaths() const override;  // all annotations, even if they are outside the visible region
  Ref<UIView> viewAtIndexPath(const IndexPath& path) override;
  Ref<UIView> dequeueReusableViewWithIdentifierForIndexPath(const String& identifier, const IndexPath& path) override;
  void updateSizeForControllerAtIndexPath(const IndexPath&) override {}
  void didReload() override;
  void didBeginUpdates() override;
  void didInsertObjectsAtIndexPaths(const Array& objects, const Array& paths) override;
  void didRemoveObjectsAtIndexPaths(const Array& objects, const Array& paths) override;

  // ---- delegate of the map

  Ref<MKAnnotationView> mapViewViewForAnnotation(Map map, const Object& annotation) override;
  void mapViewDidAddAnnotationViews(Map map, const Array& views) override;
  void mapViewDidSelectAnnotationView(Map map, View view) override;
  void mapViewDidDeselectAnnotationView(Map map, View view) override;
  void mapViewAnnotationViewCalloutAccessoryControlTapped(Map map, View view, const Ref<UIControl>& control) override;
  void mapViewRegionDidChangeAnimated(Map map, bool animated) override;
  void mapViewDidUpdateUserLocation(Map map, const Ref<MKUserLocation>& location) override;

 private:
  void showRegion(const MKCoordinateRegion& region, bool animated);
  bool isOnScreen() const;
  int64_t rowOfAnnotation(const Object& annotation) const;

  CLLocationCoordinate2D centerCoordinate_;
  Object annotationToSelect_;
};
