#include "framework/Classes/UI/Public/Views/MKMapView+QWMapViewBlockDelegate.h"

IMPLEMENT(QWMapViewBlockDelegate)

void QWMapViewBlockDelegate::init(const Ref<MKMapView>& map) {
  init();
  map->setDelegate(this);
  blockDelegate.set(*map, this);
}

// The block is held while it runs: it may be taken away meanwhile.
template <class R, class... A>
static R run(std::function<R(A...)> block, const auto&... arguments) {
  return block ? block(arguments...) : R();
}

using Self = QWMapViewBlockDelegate;
using Map = MKMapViewDelegate::Map;
using View = MKMapViewDelegate::View;

void Self::mapViewRegionWillChangeAnimated(Map map, bool animated) { run(regionWillChangeAnimated_, map, animated); }
void Self::mapViewRegionDidChangeAnimated(Map map, bool animated) { run(regionDidChangeAnimated_, map, animated); }

void Self::mapViewWillStartLoadingMap(Map map) { run(willStartLoadingMap_, map); }
void Self::mapViewDidFinishLoadingMap(Map map) { run(didFinishLoadingMap_, map); }
void Self::mapViewDidFailLoadingMapWithError(Map map, const Ref<NSError>& error) {
  run(didFailLoadingMap_, map, error);
}
void Self::mapViewWillStartRenderingMap(Map map) { run(willStartRenderingMap_, map); }
void Self::mapViewDidFinishRenderingMapFullyRendered(Map map, bool fully) { run(didFinishRenderingMap_, map, fully); }

Ref<MKAnnotationView> Self::mapViewViewForAnnotation(Map map, const Object& annotation) {
  return run(viewForAnnotation_, map, annotation);
}
void Self::mapViewDidAddAnnotationViews(Map map, const Array& views) { run(didAddAnnotationViews_, map, views); }
void Self::mapViewAnnotationViewCalloutAccessoryControlTapped(Map map, View view, const Ref<UIControl>& control) {
  run(calloutAccessoryControlTapped_, map, view, control);
}
void Self::mapViewDidSelectAnnotationView(Map map, View view) { run(didSelectAnnotationView_, map, view); }
void Self::mapViewDidDeselectAnnotationView(Map map, View view) { run(didDeselectAnnotationView_, map, view); }

void Self::mapViewWillStartLocatingUser(Map map) { run(willStartLocatingUser_, map); }
void Self::mapViewDidStopLocatingUser(Map map) { run(didStopLocatingUser_, map); }
void Self::mapViewDidUpdateUserLocation(Map map, const Ref<MKUserLocation>& place) {
  run(didUpdateUserLocation_, map, place);
}
void Self::mapViewDidFailToLocateUserWithError(Map map, const Ref<NSError>& error) {
  run(didFailToLocateUser_, map, error);
}

void Self::mapViewAnnotationViewDidChangeDragStateFromOldState(Map map, View view, MKAnnotationViewDragState now,
                                                               MKAnnotationViewDragState before) {
  run(annotationViewDidChangeDragState_, map, view, now, before);
}
void Self::mapViewDidChangeUserTrackingModeAnimated(Map map, MKUserTrackingMode mode, bool animated) {
  run(didChangeUserTrackingMode_, map, mode, animated);
}
Object Self::mapViewRendererForOverlay(Map map, const Object& overlay) {
  return run(rendererForOverlay_, map, overlay);
}
void Self::mapViewDidAddOverlayRenderers(Map map, const Array& renderers) {
  run(didAddOverlayRenderers_, map, renderers);
}
Object Self::mapViewViewForOverlay(Map map, const Object& overlay) { return run(viewForOverlay_, map, overlay); }
void Self::mapViewDidAddOverlayViews(Map map, const Array& views) { run(didAddOverlayViews_, map, views); }
