#include "framework/Classes/UI/Public/Controllers/Dialogs/QWPopoverController.h"

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/UI/Public/Controllers/UIViewController+QWDeviceOrientation.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

IMPLEMENT(QWPopoverManager)
IMPLEMENT(QWPopoverController)
[[maybe_unused]] static const bool extended = UIViewController::theClass().extend({property<isInPopover>()});

Ref<QWPopoverManager> QWPopoverManager::sharedInstance() { return ::sharedInstance<QWPopoverManager>(); }
void QWPopoverManager::registerController(const Ref<QWPopoverController>& controller) {
  if (!nonRetainedPopoverControllerValues()) setNonRetainedPopoverControllerValues(make<NSMutableSet>());
  nonRetainedPopoverControllerValues()->addObject(NSValue::valueWithNonretainedObject(controller));
}
void QWPopoverManager::unregisterController(const Ref<QWPopoverController>& controller) {
  if (auto popovers = nonRetainedPopoverControllerValues())
    popovers->removeObject(NSValue::valueWithNonretainedObject(controller));
}

void QWPopoverController::init(const Ref<UIViewController>& content) {
  super::init(content);
  postInit();
}
void QWPopoverController::init(const Ref<UIViewController>& content, CGSize contentSize) {
  init(content, contentSize, false);
}
void QWPopoverController::init(const Ref<UIViewController>& content, bool inNavigationController) {
  init(inNavigationController ? Ref<UIViewController>(make<UINavigationController>(content)) : content);
}
void QWPopoverController::init(const Ref<UIViewController>& content, CGSize contentSize, bool inNavigationController) {
  content->setContentSizeForViewInPopover(contentSize);
  init(content, inNavigationController);
}
void QWPopoverController::postInit() {
  QWPopoverManager::sharedInstance()->registerController(this);
  isInPopover.set(*contentViewController(), true);
  setAutoDismissOnInterfaceOrientation(true);
  NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(
      this, "orientationChanged:", QWUIDeviceOrientationWillChangeNotification, nullptr);
}
void QWPopoverController::dealloc() {
  QWPopoverManager::sharedInstance()->unregisterController(this);
  NSNotificationCenter::defaultCenter()->removeObserver(this);
  clearBindingsContext(this);
  super::dealloc();
}

void QWPopoverController::presentPopoverFromRectInViewPermittedArrowDirectionsAnimated(CGRect rect,
                                                                                       const Ref<UIView>& view,
                                                                                       uint64_t directions,
                                                                                       bool animated) {
  setDelegate(this);
  isInPopover.set(*contentViewController(), true);  // an earlier dismissal may have set it to false
  super::presentPopoverFromRectInViewPermittedArrowDirectionsAnimated(rect, view, directions, animated);
  setOrientation(contentViewController()->interfaceOrientation());
}
void QWPopoverController::presentPopoverFromBarButtonItemPermittedArrowDirectionsAnimated(
    const Ref<UIBarButtonItem>& item, uint64_t directions, bool animated) {
  if (!delegate()) setDelegate(this);
  isInPopover.set(*contentViewController(), true);
  super::presentPopoverFromBarButtonItemPermittedArrowDirectionsAnimated(item, directions, animated);
}
void QWPopoverController::dismissPopoverAnimated(bool animated) {
  if (!popoverVisible()) return;  // otherwise the block would run twice
  super::dismissPopoverAnimated(animated);
  handleDismissal();
}
void QWPopoverController::popoverControllerDidDismissPopover(const Ref<UIPopoverController>&) { handleDismissal(); }
void QWPopoverController::handleDismissal() {
  isInPopover.set(*contentViewController(), false);
  if (auto block = didDismissPopoverBlock()) block(this);
}

void QWPopoverController::deviceWillRotate(const Ref<NSNotification>& notification) {
  auto isUpright = [](int64_t orientation) { return orientation <= UIInterfaceOrientationPortraitUpsideDown; };
  auto to = unboxed<int64_t>(notification->userInfo()->objectForKey("orientation"));
  if (orientation() && isUpright(orientation()) != isUpright(to) && autoDismissOnInterfaceOrientation())
    dismissPopoverAnimated(false);
}
