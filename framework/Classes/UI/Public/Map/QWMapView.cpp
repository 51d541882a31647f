/*
 * Splits the selection of an annotation that has a callout block into two calls: the first
 * remembers the annotation and scrolls, the next one for the same annotation selects it.
 */
#include "framework/Classes/UI/Public/Map/QWMapView.h"

#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"
#include "framework/Classes/UI/Public/Map/QWAnnotationView.h"
#include "platform/Runtime/Values/NSString.h"

IMPLEMENT(QWMapView)

void QWMapView::selectAnnotationAnimated(const Object& annotation, bool animated) {
  bool annotationViewScrollsMap = QWOSVersion()->doubleValue() >= 7;
  auto view = annotationViewScrollsMap ? nullptr : as<QWAnnotationView>(viewForAnnotation(annotation));
  if (!view || !view->calloutViewControllerCreationBlock())
    return super::selectAnnotationAnimated(annotation, animated);
  if (annotation != annotationToSelectAfterScrolling()) {
    setAnnotationToSelectAfterScrolling(annotation);
    return setCenterCoordinateAnimated(view->coordinateBelowCallout(), true);
  }
  // Deselecting a view that has lost its callout makes the call to super a new selection.
  if (view->isSelected() && !view->calloutView()) deselectAnnotationAnimated(annotation, false);
  super::selectAnnotationAnimated(annotation, animated);
  setAnnotationToSelectAfterScrolling(nullptr);
}
