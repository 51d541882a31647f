// A popover that stays alive while it is visible. If it was presented from a rectangle, it is dismissed when the device
// rotates between portrait and landscape.
//
//   auto popover = make<QWPopoverController>(settings, CGSize{320, 480}, true);
//   popover->setDidDismissPopoverBlock([](auto&) { ... });
//   popover->presentPopoverFromRectInViewPermittedArrowDirectionsAnimated(button->bounds(), button, any, true);
#pragma once
#include "platform/UIKit/Dialogs/UIPopoverController.h"

class NSMutableSet;
class QWPopoverController;

// Lists all existing popovers without retaining them.
class QWPopoverManager : public NSObject {
  OBJECT(QWPopoverManager, NSObject)
  static Ref<QWPopoverManager> sharedInstance();
  void registerController(const Ref<QWPopoverController>& controller);
  void unregisterController(const Ref<QWPopoverController>& controller);
  PROPERTY(Ref<NSMutableSet>, nonRetainedPopoverControllerValues, setNonRetainedPopoverControllerValues)
};

inline constexpr Attached<bool> isInPopover{
    "isInPopover"};  // true for the content of a popover until the popover is dismissed

class QWPopoverController : public UIPopoverController, public UIPopoverControllerDelegate {
  OBJECT(QWPopoverController, UIPopoverController)
  void init(const Ref<UIViewController>& content);
  void init(const Ref<UIViewController>& content, CGSize contentSize);
  void init(const Ref<UIViewController>& content, bool inNavigationController);  // creates a navigation controller
  void init(const Ref<UIViewController>& content, CGSize contentSize, bool inNavigationController);
  virtual void postInit();
  void dealloc() override;

  using DidDismiss = std::function<void(const Ref<UIPopoverController>&)>;
  PROPERTY(DidDismiss, didDismissPopoverBlock, setDidDismissPopoverBlock)  // also if the program dismisses it
  PROPERTY(bool, autoDismissOnInterfaceOrientation, setAutoDismissOnInterfaceOrientation)
  PROPERTY(UIInterfaceOrientation, orientation,
           setOrientation)  // set when presented from a rectangle

  void presentPopoverFromRectInViewPermittedArrowDirectionsAnimated(CGRect rect, const Ref<UIView>& view,
                                                                    uint64_t directions, bool animated) override;
  void presentPopoverFromBarButtonItemPermittedArrowDirectionsAnimated(const Ref<UIBarButtonItem>& item,
                                                                       uint64_t directions, bool animated) override;
  void dismissPopoverAnimated(bool animated) override;
  void popoverControllerDidDismissPopover(const Ref<UIPopoverController>& popover) override;
  void deviceWillRotate(const Ref<class NSNotification>& notification);
  OPERATION("orientationChanged:", deviceWillRotate)

 private:
  void handleDismissal();
};
