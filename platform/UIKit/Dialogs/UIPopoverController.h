// Shows a controller's view in a popover that points to a view or a bar button. The popover closes when the user
// touches something outside, or when the view that it points to leaves the window.
#pragma once
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/UIKit/Bars/UIBarButtonItem.h"
#include "platform/UIKit/Controllers/UIViewController.h"
#include "platform/UIKit/Dialogs/PopoverBubble.h"

class DialogShade;
class UIPopoverController;

// Both functions are only called if the user closes the popover by touching something outside or pressing Escape.
class UIPopoverControllerDelegate {
 public:
  virtual bool popoverControllerShouldDismissPopover(const Ref<UIPopoverController>&) { return true; }
  virtual void popoverControllerDidDismissPopover(const Ref<UIPopoverController>&) {}

 protected:
  ~UIPopoverControllerDelegate() = default;
};

class UIPopoverController : public NSObject {
  OBJECT(UIPopoverController, NSObject)
  void init(const Ref<UIViewController>& contentViewController);
  // Must be set before the popover is shown.
  PROPERTY(Ref<UIViewController>, contentViewController, setContentViewController)
  PROPERTY(Weak<UIPopoverControllerDelegate>, delegate, setDelegate)
  // Views outside that still receive touches. Touching them doesn't close the popover.
  PROPERTY(Array, passthroughViews, setPassthroughViews)

  // Returns the size that the content controller requests, unless a size is set here.
  ACCESSORS(CGSize, popoverContentSize, setPopoverContentSize)

  // The popover retains itself while it is shown, and follows the view that it points to.
  virtual void presentPopoverFromRectInViewPermittedArrowDirectionsAnimated(CGRect rect, const Ref<UIView>& view,
                                                                            uint64_t directions, bool animated);
  virtual void presentPopoverFromBarButtonItemPermittedArrowDirectionsAnimated(const Ref<UIBarButtonItem>& item,
                                                                               uint64_t directions, bool animated);
  virtual void dismissPopoverAnimated(bool animated);
  READONLY(bool, popoverVisible)
  READONLY(UIPopoverArrowDirection, popoverArrowDirection)

 protected:
  void close(bool animated, const std::function<void()>& completion);
  virtual void closeByTouch();

 private:
  void schedulePresentation(uint64_t directions, bool animated);
  void showPopover(bool animated);
  void hidePopover(bool animated, const std::function<void()>& completion);
  Ref<UIView> sourceView() const;
  void updatePosition();
  void scheduleRepositioningIfNeeded();
  void repositionOrDismiss();

  // The values that determine the popover's position. It is updated when one of them changes.
  struct PositionInputs {
    Ref<UIWindow> window;
    CGRect target, allowedArea;
    CGSize size;
    bool operator==(const PositionInputs&) const = default;
  };
  PositionInputs currentPositionInputs() const;

  Weak<UIView> view_;
  CGRect rect_;
  bool pointsToWholeView_ = false;  // the popover points to the whole view, even if that changes its size
  Ref<UIBarButtonItem> item_;
  uint64_t directions_ = UIPopoverArrowDirectionAny;
  CGSize size_;

  bool visible_ = false;    // set by the calls that show and close the popover, before its animation starts
  Ref<DialogShade> shade_;  // null unless the popover is shown
  Ref<PopoverBubble> bubble_;
  PositionInputs lastPositionInputs_;
  UIPopoverArrowDirection arrow_ = UIPopoverArrowDirectionNone;
  NSRunLoop::PassCallback passCallback_;
  ScreenChange change_;
  Ref<UIPopoverController> selfWhileShown_;  // the popover itself while it is shown, so that it isn't destroyed
};
