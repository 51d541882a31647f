#include "platform/MapKit/MKMapView.h"

#include "platform/Runtime/Values/NSArray.h"
#include "platform/Runtime/Values/NSRange.h"

IMPLEMENT(MKMapView)

Array MKMapView::annotations() const { return annotations_; }
void MKMapView::addAnnotations(const Array& annotations) {
  change("annotations", [&] {
    for (auto& a : *annotations)
      if (annotations_->indexOfObjectIdenticalTo(a) == NSNotFound) annotations_ = annotations_->arrayByAddingObject(a);
  });
}
void MKMapView::removeAnnotations(const Array& annotations) {
  std::vector<Object> left;
  for (auto& a : *annotations_)
    if (annotations->indexOfObjectIdenticalTo(a) == NSNotFound) left.push_back(a);
  change("annotations", [&] { annotations_ = make<NSArray>(std::move(left)); });
}
