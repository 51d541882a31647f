#include <algorithm>

#include "framework/Classes/Layout/UIScrollView+QWLayout.h"

CGSize ScrollLayoutBox::constraintForContent(CGSize size) const {
  return {flexibleContentWidth_ ? FLT_MAX : size.width, flexibleContentHeight_ ? FLT_MAX : size.height};
}

// Returns the available size. For unlimited lengths, or if the scroll view is resized to fit its children, returns the
// size of the content instead.
CGSize ScrollLayoutBox::measure(CGSize constraint) {
  auto size = isDirectChildOfView() ? withinLimits(constraint) : constraint;
  bool fitsContent = hasChildren() && sizeToFitLayoutBoxes(), isWidthUnlimited = size.width >= FLT_MAX,
       isHeightUnlimited = size.height >= FLT_MAX;
  if (!fitsContent && !isWidthUnlimited && !isHeightUnlimited) return size;
  auto content = hasChildren() ? ViewLayoutBox::measure(constraintForContent(constraint))
                               : withinLimits(scrollView().contentSize());
  return {fitsContent || isWidthUnlimited ? content.width : size.width,
          fitsContent || isHeightUnlimited ? content.height : size.height};
}

void ScrollLayoutBox::performLayoutWithFrame(CGRect frame) {
  auto size = preferredSizeConstraintToSize(constraintForLayout(frame.size));
  layoutChildren({{padding().left, padding().top}, constraintForContent(withoutPadding(size))});

  auto extent = extentOfChildren();
  CGSize contentSize{extent.width + padding().right, extent.height + padding().bottom};
  if (hasChildren() && sizeToFitLayoutBoxes())
    applyFittingSize(contentSize);
  else if (isDirectChildOfView())
    setBoxFrameTakingCareOfTransform({frame.origin, size});

  if (!layoutBoxes() || manuallyManagesContentSize_)
    return;  // without layout boxes, the content size is set by other code
  if (flexibleContentWidth_) contentSize.width += padding().left;
  if (flexibleContentHeight_) contentSize.height += padding().top;
  scrollView().setContentSize(contentSize);
}

#define FLAG(name, setName) boxProperty<&ScrollLayoutBox::name, &ScrollLayoutBox::setName>(#name)
[[maybe_unused]] static const bool extended = UIScrollView::theClass().extend({
    newLayoutBox.implementedBy<newLayoutBoxOf<ScrollLayoutBox>>(),
    FLAG(flexibleContentWidth, setFlexibleContentWidth),
    FLAG(flexibleContentHeight, setFlexibleContentHeight),
    FLAG(manuallyManagesContentSize, setManuallyManagesContentSize),
});
