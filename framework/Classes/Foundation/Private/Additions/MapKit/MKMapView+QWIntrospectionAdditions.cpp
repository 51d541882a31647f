#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "platform/MapKit/MKMapView.h"

// The order of annotations has no meaning, so the indexes are ignored.
static void insertAnnotations(MKMapView& map, const Array& annotations, const IndexSet&) {
  map.addAnnotations(annotations);
}
static void removeAnnotationsAtIndexes(MKMapView& map, const IndexSet& indexes) {
  map.removeAnnotations(map.annotations()->objectsAtIndexes(indexes));
}
static void removeAllAnnotations(MKMapView& map) { map.removeAnnotations(map.annotations()); }

[[maybe_unused]] static const bool extended =
    MKMapView::theClass().extend({
        operation<insertAnnotations>("insertAnnotationsObjects:atIndexes:"),
        operation<removeAnnotationsAtIndexes>("removeAnnotationsObjectsAtIndexes:"),
        operation<removeAllAnnotations>("removeAllAnnotationsObjects"),
    }) &&
    describe<MKMapView>({
        {"mapType", LABELS(MKMapType, MKMapTypeStandard, MKMapTypeSatellite, MKMapTypeHybrid)},
        {"annotations", [](QWPropertyExtendedAttributes& a) { a.setContentProtocol(&MKAnnotation); }},
    });
