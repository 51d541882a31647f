#include "framework/Classes/UI/Public/Views/MKMapView+QWMapViewBlockDelegate.h"

IMPLEMENT(QWMapViewBlockDelegate)

void QWMapViewBlockDelegate::init(const Ref<MKMapView>& map) {
  super::init();
  map->setDelegate(this);
  blockDelegate.set(*map, this);
}

// Runs a block if there is one. `block` is passed by value, because running it may replace the property that contains
// it.
template <class R, class... A>
static R runBlock(std::function<R(A...)> block, const auto&... arguments) {
  return block ? block(arguments...) : R();
}

using Self = QWMapViewBlockDelegate;
using Map = MKMapViewDelegate::Map;
using View = MKMapViewDelegate::View;

void Self::mapViewRegionWillChangeAnimated(Map map, bool animated) {
  runBlock(regionWillChangeAnimated_, map, animated);
}
void Self::mapViewRegionDidChangeAnimated(Map map, bool animated) { runBlock(regionDidChangeAnimated_, map, animated); }

void Self::mapViewWillStartLoadingMap(Map map) { runBlock(willStartLoadingMap_, map); }
void Self::mapViewDidFinishLoadingMap(Map map) { runBlock(didFinishLoadingMap_, map); }
void Self::mapViewDidFailLoadingMapWithError(Map map, const Ref<NSError>& error) {
  runBlock(didFailLoadingMap_, map, error);
}
void Self::mapViewWillStartRenderingMap(Map map) { runBlock(willStartRenderingMap_, map); }
void Self::mapViewDidFinishRenderingMapFullyRendered(Map map, bool fully) {
  runBlock(didFinishRenderingMap_, map, fully);
}

Ref<MKAnnotationView> Self::mapViewViewForAnnotation(Map map, const Object& annotation) {
  return runBlock(viewForAnnotation_, map, annotation);
}
void Self::mapViewDidAddAnnotationViews(Map map, const Array& views) { runBlock(didAddAnnotationViews_, map, views); }
void Self::mapViewAnnotationViewCalloutAccessoryControlTapped(Map map, View view, const Ref<UIControl>& control) {
  runBlock(calloutAccessoryControlTapped_, map, view, control);
}
void Self::mapViewDidSelectAnnotationView(Map map, View view) { runBlock(didSelectAnnotationView_, map, view); }
void Self::mapViewDidDeselectAnnotationView(Map map, View view) { runBlock(didDeselectAnnotationView_, map, view); }

void Self::mapViewWillStartLocatingUser(Map map) { runBlock(willStartLocatingUser_, map); }
void Self::mapViewDidStopLocatingUser(Map map) { runBlock(didStopLocatingUser_, map); }
void Self::mapViewDidUpdateUserLocation(Map map, const Ref<MKUserLocation>& location) {
  runBlock(didUpdateUserLocation_, map, location);
}
void Self::mapViewDidFailToLocateUserWithError(Map map, const Ref<NSError>& error) {
  runBlock(didFailToLocateUser_, map, error);
}

void Self::mapViewAnnotationViewDidChangeDragStateFromOldState(Map map, View view, MKAnnotationViewDragState now,
                                                               MKAnnotationViewDragState before) {
  runBlock(annotationViewDidChangeDragState_, map, view, now, before);
}
void Self::mapViewDidChangeUserTrackingModeAnimated(Map map, MKUserTrackingMode mode, bool animated) {
  runBlock(didChangeUserTrackingMode_, map, mode, animated);
}
Object Self::mapViewRendererForOverlay(Map map, const Object& overlay) {
  return runBlock(rendererForOverlay_, map, overlay);
}
void Self::mapViewDidAddOverlayRenderers(Map map, const Array& renderers) {
  runBlock(didAddOverlayRenderers_, map, renderers);
}
Object Self::mapViewViewForOverlay(Map map, const Object& overlay) { return runBlock(viewForOverlay_, map, overlay); }
void Self::mapViewDidAddOverlayViews(Map map, const Array& views) { runBlock(didAddOverlayViews_, map, views); }
