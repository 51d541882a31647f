#include <algorithm>

#include "framework/Classes/Layout/UIScrollView+QWLayout.h"

CGSize ScrollLayoutBox::contentConstraint(CGSize size) const {
  return {flexibleContentWidth_ ? FLT_MAX : size.width, flexibleContentHeight_ ? FLT_MAX : size.height};
}

// All that it is offered, unless it fits itself to its content, or the room has no end.
CGSize ScrollLayoutBox::measure(CGSize constraint) {
  auto size = isDirectChildOfView() ? withinLimits(constraint) : constraint;
  bool isFull = hasChildren() && sizeToFitLayoutBoxes(), isWide = size.width >= FLT_MAX,
       isHigh = size.height >= FLT_MAX;
  if (!isFull && !isWide && !isHigh) return size;
  auto content =
      hasChildren() ? ViewLayoutBox::measure(contentConstraint(constraint)) : withinLimits(scrollView().contentSize());
  return {isFull || isWide ? content.width : size.width, isFull || isHigh ? content.height : size.height};
}

void ScrollLayoutBox::performLayoutWithFrame(CGRect frame) {
  auto size = preferredSizeConstraintToSize(constraintForLayout(frame.size));
  layoutChildren({{padding().left, padding().top}, contentConstraint(withoutPadding(size))});

  auto extent = extentOfChildren();
  CGSize fitting{extent.width + padding().right, extent.height + padding().bottom};
  if (hasChildren() && sizeToFitLayoutBoxes())
    applyFittingSize(fitting);
  else if (isDirectChildOfView())
    setBoxFrameTakingCareOfTransform({frame.origin, size});

  if (!layoutBoxes() || manuallyManagesContentSize_) return;  // the content may be no boxes at all
  if (flexibleContentWidth_) fitting.width += padding().left;
  if (flexibleContentHeight_) fitting.height += padding().top;
  scrollView().setContentSize(fitting);
}

#define FLAG(name, setName) boxProperty<&ScrollLayoutBox::name, &ScrollLayoutBox::setName>(#name)
[[maybe_unused]] static const bool extended = UIScrollView::theClass().extend({
    newLayoutBox.by<newLayoutBoxOf<ScrollLayoutBox>>(),
    FLAG(flexibleContentWidth, setFlexibleContentWidth),
    FLAG(flexibleContentHeight, setFlexibleContentHeight),
    FLAG(manuallyManagesContentSize, setManuallyManagesContentSize),
});
