// Lets a scroll view lay out its children in an area that may be larger than its own bounds, and sets its content size
// to fit them.
#pragma once
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"

class ScrollLayoutBox : public ViewLayoutBox {
 public:
  using ViewLayoutBox::ViewLayoutBox;

  // If true, the children can use an unlimited width or height. Otherwise they are only offered that of the scroll
  // view, but a child with a larger fixed size keeps it.
  bool flexibleContentWidth() const { return flexibleContentWidth_; }
  void setFlexibleContentWidth(bool flexible) { flexibleContentWidth_ = flexible; }
  bool flexibleContentHeight() const { return flexibleContentHeight_; }
  void setFlexibleContentHeight(bool flexible) { flexibleContentHeight_ = flexible; }
  // If true, the layout doesn't change the content size.
  bool manuallyManagesContentSize() const { return manuallyManagesContentSize_; }
  void setManuallyManagesContentSize(bool manually) { manuallyManagesContentSize_ = manually; }

  void performLayoutWithFrame(CGRect frame) override;

 protected:
  CGSize measure(CGSize constraint) override;

 private:
  UIScrollView& scrollView() const { return static_cast<UIScrollView&>(view()); }
  CGSize constraintForContent(CGSize size) const;

  bool flexibleContentWidth_ = true, flexibleContentHeight_ = true, manuallyManagesContentSize_ = false;
};

template <std::derived_from<UIView> T>
requires std::derived_from<T, UIScrollView> ScrollLayoutBox& layoutBox(const Ref<T>& view) {
  return static_cast<ScrollLayoutBox&>(layoutBox(static_cast<UIView&>(*view)));
}
