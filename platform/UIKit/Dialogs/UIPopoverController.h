// Shows a controller's view beside what it belongs to, with an arrow. It goes when something around it is touched, and
// when what it points to leaves the window.
#pragma once
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/UIKit/Bars/UIBarButtonItem.h"
#include "platform/UIKit/Controllers/UIViewController.h"
#include "platform/UIKit/Dialogs/PopoverBubble.h"

class DialogShade;
class UIPopoverController;

// Asked and told when the user closes it, never when the program does.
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
  PROPERTY(Ref<UIViewController>, contentViewController, setContentViewController)  // before it is shown
  PROPERTY(Weak<UIPopoverControllerDelegate>, delegate, setDelegate)
  PROPERTY(Array, passthroughViews, setPassthroughViews)  // they can be touched while it shows

  // What the content controller wants, now and later, unless a size is set here.
  ACCESSORS(CGSize, popoverContentSize, setPopoverContentSize)

  // It stays alive while it shows. What it points to may move.
  virtual void presentPopoverFromRectInViewPermittedArrowDirectionsAnimated(CGRect rect, const Ref<UIView>& view,
                                                                            uint64_t directions, bool animated);
  virtual void presentPopoverFromBarButtonItemPermittedArrowDirectionsAnimated(const Ref<UIBarButtonItem>& item,
                                                                               uint64_t directions, bool animated);
  virtual void dismissPopoverAnimated(bool animated);
  READONLY(bool, popoverVisible)
  READONLY(UIPopoverArrowDirection, popoverArrowDirection)

 protected:
  void close(bool animated, const std::function<void()>& then);
  virtual void closeByTouch();

 private:
  void schedulePresentation(uint64_t directions, bool animated);
  void showPopover(bool animated);
  void hidePopover(bool animated, const std::function<void()>& then);
  Ref<UIView> sourceView() const;
  void updatePosition();
  void checkSurroundings();
  void adaptToSurroundings();

  // All that its place depends on.
  struct Surroundings {
    Ref<UIWindow> window;
    CGRect target, room;
    CGSize size;
    bool operator==(const Surroundings&) const = default;
  };
  Surroundings currentSurroundings() const;

  Weak<UIView> view_;
  CGRect rect_;
  bool pointsToAll_ = false;  // of the view, whatever its size becomes
  Ref<UIBarButtonItem> item_;
  uint64_t directions_ = UIPopoverArrowDirectionAny;
  CGSize size_;

  bool visible_ = false;    // from the call that shows it to the one that closes it
  Ref<DialogShade> shade_;  // while it shows
  Ref<PopoverBubble> bubble_;
  Surroundings lastSurroundings_;
  UIPopoverArrowDirection arrow_ = UIPopoverArrowDirectionNone;
  NSRunLoop::PassCallback passCallback_;
  ScreenChange change_;
  Ref<UIPopoverController> selfWhileShown_;  // itself, while it shows
};
