// What a popover looks like: a panel with round corners, and an arrow to what it belongs to.
#pragma once
#include "platform/UIKit/Views/UIView.h"

enum UIPopoverArrowDirection : uint64_t {
  UIPopoverArrowDirectionNone = 0,
  UIPopoverArrowDirectionUp = 1,  // the popover lies below
  UIPopoverArrowDirectionDown = 2,
  UIPopoverArrowDirectionLeft = 4,
  UIPopoverArrowDirectionRight = 8,
  UIPopoverArrowDirectionAny = 15
};

struct PopoverPlace {
  CGRect panel;
  UIPopoverArrowDirection arrow;
  CGPoint tip;

  // On the side where most of it fits, as close as it can to the middle of what it points to. Without a side that has
  // any room for it, it lies over that.
  static PopoverPlace findBest(CGRect target, CGSize size, CGRect room, uint64_t permitted);
};

class PopoverBubble : public UIView {
  OBJECT(PopoverBubble, UIView)
  void init(const Ref<UIView>& content);
  void moveTo(const PopoverPlace& place);  // in the superview

 private:
  Ref<UIView> shape_, panel_;
};
