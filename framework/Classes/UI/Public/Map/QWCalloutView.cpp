#include "framework/Classes/UI/Public/Map/QWCalloutView.h"

#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"
#include "platform/CoreAnimation/CALayer.h"

IMPLEMENT(QWCalloutView)

CGSize QWCalloutView::calloutSize() const { return calloutSize_; }
void QWCalloutView::setCalloutSize(CGSize size) {
  write<0>(calloutSize_, size, "calloutSize");
  setNeedsLayout();
  if (auto parent = superview()) parent->setNeedsLayout();  // the superview positions the callout
}

CGFloat QWCalloutView::UICalloutViewMinimumWidth() const {
  constexpr CGFloat edges = 6;
  return calloutView() ? calloutSize().height + edges : super::UICalloutViewMinimumWidth();
}
CGSize QWCalloutView::_preferredContentSize() const {
  return {calloutSize().width + 2 * edge, calloutSize().height + arrowHeight + 2 * edge};
}
void QWCalloutView::layoutSubviews() {
  super::layoutSubviews();
  auto content = calloutView();
  if (!content) return;
  setX(*content, edge);
  setY(*content, edge);
  content->layer()->setCornerRadius(cornerRadius);
  content->setClipsToBounds(true);
  setClipsToBounds(true);
}
Ref<UIView> QWCalloutView::hitTestWithEvent(CGPoint point, const Ref<UIEvent>& event) {
  auto content = calloutView();
  auto hit = content ? content->hitTestWithEvent(convertPointToView(point, content), event) : nullptr;
  return hit ? hit : super::hitTestWithEvent(point, event);
}
