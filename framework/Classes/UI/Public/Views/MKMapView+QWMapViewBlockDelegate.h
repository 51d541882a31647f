// Runs a block for each event of a map, so that no class has to implement the map's delegate.
//
//   auto events = make<QWMapViewBlockDelegate>(map);
//   events->setDidSelectAnnotationView([](auto& map, auto& view) { ... });
//
// The map retains this object as its `blockDelegate`. Resetting `blockDelegate` can destroy it and leave the map
// without a delegate.
#pragma once
#include "platform/MapKit/MKMapView.h"

// Turns the calls that a map makes to its delegate into calls of replaceable blocks. Each override
// below has a block property with matching arguments, and the two lists are in the same order. A
// block gets the map first and then the values of the event. Most blocks only report something,
// but `viewForAnnotation`, `rendererForOverlay` and `viewForOverlay` return an object for the map
// to use. The map owns this object, which in turn owns the blocks and whatever they capture.
class QWMapViewBlockDelegate : public NSObject, public MKMapViewDelegate {
  OBJECT(QWMapViewBlockDelegate, NSObject)
  void init() override {}
  // The map becomes an owner of the new object, so the caller may drop its own reference once the
  // blocks are set.
  void init(const Ref<MKMapView>& map);

  // The map is passed in, so a block needn't capture it. A block with a strong reference to the
  // map would form a cycle of map, delegate and block, and none of them would be freed. As an
  // example, `ListEvent` becomes `std::function<void(const Ref<MKMapView>&, const Array&)>`.
  template <class R, class... A>
  using Block = std::function<R(const Ref<MKMapView>&, A...)>;
  using MapEvent = Block<void>;
  using FlagEvent = Block<void, bool>;
  using ErrorEvent = Block<void, const Ref<NSError>&>;
  using ViewEvent = Block<void, const Ref<MKAnnotationView>&>;
  using ListEvent = Block<void, const Array&>;
  using OverlayProvider = Block<Object, const Object&>;
  using AnnotationViewProvider = Block<Ref<MKAnnotationView>, const Object&>;
  using ControlEvent = Block<void, const Ref<MKAnnotationView>&, const Ref<UIControl>&>;
  using LocationEvent = Block<void, const Ref<MKUserLocation>&>;
  using DragEvent = Block<void, const Ref<MKAnnotationView>&, MKAnnotationViewDragState /*now*/,
                          MKAnnotationViewDragState /*before*/>;
  using TrackingEvent = Block<void, MKUserTrackingMode, bool>;

  // A property that was never set holds an empty `std::function`. Calling that throws
  // `std::bad_function_call`, so it must be tested before a call.
  PROPERTY(FlagEvent, regionWillChangeAnimated, setRegionWillChangeAnimated)
  PROPERTY(FlagEvent, regionDidChangeAnimated, setRegionDidChangeAnimated)
  PROPERTY(MapEvent, willStartLoadingMap, setWillStartLoadingMap)
  PROPERTY(MapEvent, didFinishLoadingMap, setDidFinishLoadingMap)
  PROPERTY(ErrorEvent, didFailLoadingMap, setDidFailLoadingMap)
  PROPERTY(MapEvent, willStartRenderingMap, setWillStartRenderingMap)
  // The block receives true if the complete map was rendered.
  PROPERTY(FlagEvent, didFinishRenderingMap, setDidFinishRenderingMap)
  PROPERTY(AnnotationViewProvider, viewForAnnotation, setViewForAnnotation)
  PROPERTY(ListEvent, didAddAnnotationViews, setDidAddAnnotationViews)
  PROPERTY(ControlEvent, calloutAccessoryControlTapped, setCalloutAccessoryControlTapped)
  PROPERTY(ViewEvent, didSelectAnnotationView, setDidSelectAnnotationView)
  PROPERTY(ViewEvent, didDeselectAnnotationView, setDidDeselectAnnotationView)
  PROPERTY(MapEvent, willStartLocatingUser, setWillStartLocatingUser)
  PROPERTY(MapEvent, didStopLocatingUser, setDidStopLocatingUser)
  PROPERTY(LocationEvent, didUpdateUserLocation, setDidUpdateUserLocation)
  PROPERTY(ErrorEvent, didFailToLocateUser, setDidFailToLocateUser)
  PROPERTY(DragEvent, annotationViewDidChangeDragState, setAnnotationViewDidChangeDragState)
  PROPERTY(TrackingEvent, didChangeUserTrackingMode, setDidChangeUserTrackingMode)
  PROPERTY(OverlayProvider, rendererForOverlay, setRendererForOverlay)
  PROPERTY(ListEvent, didAddOverlayRenderers, setDidAddOverlayRenderers)
  PROPERTY(OverlayProvider, viewForOverlay, setViewForOverlay)
  PROPERTY(ListEvent, didAddOverlayViews, setDidAddOverlayViews)

  void mapViewRegionWillChangeAnimated(Map map, bool animated) override;
  void mapViewRegionDidChangeAnimated(Map map, bool animated) override;
  void mapViewWillStartLoadingMap(Map map) override;
  void mapViewDidFinishLoadingMap(Map map) override;
  void mapViewDidFailLoadingMapWithError(Map map, const Ref<NSError>& error) override;
  void mapViewWillStartRenderingMap(Map map) override;
  void mapViewDidFinishRenderingMapFullyRendered(Map map, bool fully) override;
  // MapKit also asks for the view of the user's location, so the annotation can be an
  // `MKUserLocation`. A null result makes the map use its standard view.
  Ref<MKAnnotationView> mapViewViewForAnnotation(Map map, const Object& annotation) override;
  void mapViewDidAddAnnotationViews(Map map, const Array& views) override;
  void mapViewAnnotationViewCalloutAccessoryControlTapped(Map map, View view, const Ref<UIControl>& control) override;
  void mapViewDidSelectAnnotationView(Map map, View view) override;
  void mapViewDidDeselectAnnotationView(Map map, View view) override;
  void mapViewWillStartLocatingUser(Map map) override;
  void mapViewDidStopLocatingUser(Map map) override;
  void mapViewDidUpdateUserLocation(Map map, const Ref<MKUserLocation>& location) override;
  void mapViewDidFailToLocateUserWithError(Map map, const Ref<NSError>& error) override;
  // Both states have the same type, so the compiler can't notice if they are swapped. The new
  // state comes first, as in `DragEvent`.
  void mapViewAnnotationViewDidChangeDragStateFromOldState(Map map, View view, MKAnnotationViewDragState now,
                                                           MKAnnotationViewDragState before) override;
  void mapViewDidChangeUserTrackingModeAnimated(Map map, MKUserTrackingMode mode, bool animated) override;
  // An overlay for which the result is null isn't drawn.
  Object mapViewRendererForOverlay(Map map, const Object& overlay) override;
  void mapViewDidAddOverlayRenderers(Map map, const Array& renderers) override;
  Object mapViewViewForOverlay(Map map, const Object& overlay) override;
  void mapViewDidAddOverlayViews(Map map, const Array& views) override;
};

// A map doesn't retain its `delegate`, so without this second reference the object would be
// destroyed as soon as the caller dropped it.
inline constexpr Attached<Object> blockDelegate{"blockDelegate"};  // retained by its map
