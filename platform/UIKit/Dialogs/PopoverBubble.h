// The view of a popover: a panel with round corners, and an arrow that points to the target.
#pragma once
#include "platform/UIKit/Views/UIView.h"

enum UIPopoverArrowDirection : uint64_t {
  UIPopoverArrowDirectionNone = 0,
  UIPopoverArrowDirectionUp = 1,  // the arrow points up, so the popover is below its target
  UIPopoverArrowDirectionDown = 2,
  UIPopoverArrowDirectionLeft = 4,
  UIPopoverArrowDirectionRight = 8,
  UIPopoverArrowDirectionAny = 15
};

struct PopoverPosition {
  CGRect panel;
  UIPopoverArrowDirection arrow;
  CGPoint tip;

  // Chooses the side of the target where the largest part of the popover fits, and centres it on the target as closely
  // as possible. If no permitted side has enough space, the popover covers the target and has no arrow.
  static PopoverPosition findBest(CGRect target, CGSize size, CGRect area, uint64_t permitted);
};

class PopoverBubble : public UIView {
  OBJECT(PopoverBubble, UIView)
  void init(const Ref<UIView>& content);
  void moveTo(const PopoverPosition& position);  // in the superview's coordinates

 private:
  Ref<UIView> shape_, panel_;
};
