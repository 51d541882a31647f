// Shows the objects of a list as marks on a map, and moves the map to where they are: to all of them, or to those that
// are nearest to a place.
//
//   auto map = make<QWMapCollectionViewController>();
//   map->setAnnotations(cinemas);  // whatever has a coordinate, a title and a subtitle
//   map->setSelectionBlock([](auto&, auto& mark) { show(mark->value()); });
//
// Only the first section counts. Each annotation is a pin unless the factory says otherwise.
#pragma once
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionViewController.h"
#include "framework/Classes/UI/Public/Map/QWMapView.h"

class QWMapCollectionViewController;

enum QWMapZoomStrategy : int64_t { QWMapZoomStrategyEnclosing = 1, QWMapZoomStrategySmart = 2 };  // any other: none
enum QWMapSelectionStrategy : int64_t { QWMapSelectionStrategySelectSingle = 1 };

using QWMapSelectionBlock = std::function<void(const Ref<QWMapCollectionViewController>& map,
                                               const Ref<QWCollectionCellController>& annotationController)>;
using QWMapScrollBlock = std::function<void(const Ref<QWMapCollectionViewController>& map, bool animated)>;

// Which of two annotations is nearer to a place: -1, 0 or 1.
int compareLocations(const Object& one, const Object& other, const CLLocationCoordinate2D& centre);

class QWMapCollectionViewController : public QWCollectionViewController, public MKMapViewDelegate {
  OBJECT(QWMapCollectionViewController, QWCollectionViewController)
  void init(const Array& annotations, CLLocationCoordinate2D centre);  // initWithAnnotations:atCoordinate:
  void postInit() override;

  PROPERTY(Ref<MKMapView>, mapView, setMapView)  // made with the view, unless one was set
  PROPERTY(bool, mapViewHasBeenReloaded, setMapViewHasBeenReloaded)
  PROPERTY(QWMapScrollBlock, didScrollBlock, setDidScrollBlock)

  // ---- annotations

  ACCESSORS(Array, annotations, setAnnotations)
  void addAnnotations(const Array& annotations);  // to the map alone

  // ---- what shows

  ACCESSORS(CLLocationCoordinate2D, centerCoordinate, setCenterCoordinate)  // 0, 0: none
  void panToCenterCoordinateAnimated(CLLocationCoordinate2D coordinate, bool animated);
  void zoomToCenterCoordinateAnimated(CLLocationCoordinate2D coordinate, bool animated);
  void zoomToCenterCoordinateRadiusAnimated(CLLocationCoordinate2D coordinate, double meters, bool animated);

  PROPERTY(QWMapZoomStrategy, zoomStrategy, setZoomStrategy)
  PROPERTY(bool, includeUserLocationWhenZooming, setIncludeUserLocationWhenZooming)
  PROPERTY(int64_t, smartZoomMinimumNumberOfAnnotations, setSmartZoomMinimumNumberOfAnnotations)
  PROPERTY(double, smartZoomDefaultRadius, setSmartZoomDefaultRadius)  // in metres, where there are no annotations
  void zoom(bool animated);                                            // to what the map shows, by the strategy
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
  ACCESSORS(Object, annotationToSelect, setAnnotationToSelect)  // after each move of the map
  PROPERTY(Object, nearestAnnotation, setNearestAnnotation)     // found by the last smart zoom, and selected after it
  void selectNearestAnnotation(bool animated);
  void selectLastAnnotation();
  OPERATION("selectLastAnnotation", selectLastAnnotation)

  // ---- the screen

  void viewDidLoad() override;
  void viewDidUnload() override;
  void viewDidLayoutSubviews() override;
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;

  // ---- the list

  Ref<UIView> contentView() const override { return mapView(); }
  Array visibleIndexPaths() const override;  // every annotation
  Ref<UIView> viewAtIndexPath(const IndexPath& path) override;
  Ref<UIView> dequeueReusableViewWithIdentifierForIndexPath(const String& identifier, const IndexPath& path) override;
  void updateSizeForControllerAtIndexPath(const IndexPath&) override {}
  void didReload() override;
  void didBeginUpdates() override;
  void didInsertObjectsAtIndexPaths(const Array& objects, const Array& paths) override;
  void didRemoveObjectsAtIndexPaths(const Array& objects, const Array& paths) override;

  // ---- what the map asks and tells

  Ref<MKAnnotationView> mapViewViewForAnnotation(Map map, const Object& annotation) override;
  void mapViewDidAddAnnotationViews(Map map, const Array& views) override;
  void mapViewDidSelectAnnotationView(Map map, View view) override;
  void mapViewDidDeselectAnnotationView(Map map, View view) override;
  void mapViewAnnotationViewCalloutAccessoryControlTapped(Map map, View view, const Ref<UIControl>& control) override;
  void mapViewRegionDidChangeAnimated(Map map, bool animated) override;
  void mapViewDidUpdateUserLocation(Map map, const Ref<MKUserLocation>& place) override;

 private:
  void setFittingRegion(const MKCoordinateRegion& region, bool animated);
  bool isOnScreen() const;
  int64_t rowOfAnnotation(const Object& annotation) const;

  CLLocationCoordinate2D centerCoordinate_;
  Object annotationToSelect_;
};
