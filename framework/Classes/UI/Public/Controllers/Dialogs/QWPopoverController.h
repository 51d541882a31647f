// A popover that needs no owner while it shows, and goes when the device turns between upright and sideways.
//
//   auto popover = make<QWPopoverController>(settings, CGSize{320, 480}, true);
//   popover->setDidDismissPopoverBlock([](auto&) { ... });
//   popover->presentPopoverFromRectInViewPermittedArrowDirectionsAnimated(button->bounds(), button, any, true);
#pragma once
#include "platform/UIKit/Dialogs/UIPopoverController.h"

class NSMutableSet;
class QWPopoverController;

// Knows all popovers that live, and owns none.
class QWPopoverManager : public NSObject {
  OBJECT(QWPopoverManager, NSObject)
  static Ref<QWPopoverManager> sharedInstance();
  void registerController(const Ref<QWPopoverController>& controller);
  void unregisterController(const Ref<QWPopoverController>& controller);
  PROPERTY(Ref<NSMutableSet>, nonRetainedPopoverControllerValues, setNonRetainedPopoverControllerValues)
};

inline constexpr Attached<bool> isInPopover{"isInPopover"};  // of any controller that is the content of one

class QWPopoverController : public UIPopoverController, public UIPopoverControllerDelegate {
  OBJECT(QWPopoverController, UIPopoverController)
  void init(const Ref<UIViewController>& content);
  void init(const Ref<UIViewController>& content, CGSize contentSize);
  void init(const Ref<UIViewController>& content, bool inNavigationController);  // in one of its own
  void init(const Ref<UIViewController>& content, CGSize contentSize, bool inNavigationController);
  virtual void postInit();
  void dealloc() override;

  using DidDismiss = std::function<void(const Ref<UIPopoverController>&)>;
  PROPERTY(DidDismiss, didDismissPopoverBlock, setDidDismissPopoverBlock)  // however it was closed
  PROPERTY(bool, autoDismissOnInterfaceOrientation, setAutoDismissOnInterfaceOrientation)
  PROPERTY(UIInterfaceOrientation, orientation, setOrientation)  // the content's, when it was shown from a rectangle

  void presentPopoverFromRectInViewPermittedArrowDirectionsAnimated(CGRect rect, const Ref<UIView>& view,
                                                                    uint64_t directions, bool animated) override;
  void presentPopoverFromBarButtonItemPermittedArrowDirectionsAnimated(const Ref<UIBarButtonItem>& item,
                                                                       uint64_t directions, bool animated) override;
  void dismissPopoverAnimated(bool animated) override;
  void popoverControllerDidDismissPopover(const Ref<UIPopoverController>& popover) override;
  void deviceWillRotate(const Ref<class NSNotification>& notification);
  OPERATION("orientationChanged:", deviceWillTurn)

 private:
  void handleDismissal();
};
