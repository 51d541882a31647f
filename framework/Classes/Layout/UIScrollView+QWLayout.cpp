#include <algorithm>

#include "framework/Classes/Layout/UIScrollView+QWLayout.h"

CGSize ScrollLayoutBox::contentRoom(CGSize size) const {
  return {flexibleContentWidth_ ? FLT_MAX : size.width, flexibleContentHeight_ ? FLT_MAX : size.height};
}

// All that it is offered, unless it fits itself to its content.
CGSize ScrollLayoutBox::measure(CGSize constraint) {
  if (hasChildren() && sizeToFitLayoutBoxes()) return ViewLayoutBox::measure(contentRoom(constraint));
  return isInView() ? withinLimits(constraint) : constraint;
}

void ScrollLayoutBox::performLayoutWithFrame(CGRect frame) {
  auto size = preferredSizeConstraintToSize(constraintIn(frame.size));
  layoutChildren({{padding().left, padding().top}, contentRoom(withoutPadding(size))});

  auto extent = extentOfChildren();
  CGSize fitting{extent.width + padding().right, extent.height + padding().bottom};
  if (hasChildren() && sizeToFitLayoutBoxes())
    takeSize(fitting);
  else if (isInView())
    setBoxFrameTakingCareOfTransform({frame.origin, size});

  if (!layoutBoxes() || manuallyManagesContentSize_) return;  // the content may be no boxes at all
  if (flexibleContentWidth_) fitting.width += padding().left;
  if (flexibleContentHeight_) fitting.height += padding().top;
  static_cast<UIScrollView&>(view()).setContentSize(fitting);
}

#define FLAG(name, setName) boxProperty<&ScrollLayoutBox::name, &ScrollLayoutBox::setName>(#name)
[[maybe_unused]] static const bool extended = UIScrollView::theClass().extend({
    newLayoutBox.by<newLayoutBoxOf<ScrollLayoutBox>>(),
    FLAG(flexibleContentWidth, setFlexibleContentWidth),
    FLAG(flexibleContentHeight, setFlexibleContentHeight),
    FLAG(manuallyManagesContentSize, setManuallyManagesContentSize),
});
