#include "framework/Classes/UI/Public/Controllers/UIViewController+QWDeviceOrientation.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Runtime/Exchange.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Controllers/UIViewController.h"

// Returns the controller whose rotation is announced for the window. This is the root controller, unless presented
// controllers have replaced its view: then it is the first of them that is on the screen.
static Ref<UIViewController> announcedController(const UIWindow& window) {
  auto controller = window.rootViewController();
  while (controller && !(controller->isViewLoaded() && controller->view()->window()))
    controller = controller->presentedViewController();
  return controller;
}

[[maybe_unused]] static const bool hooked =
    exchange<UIViewController, &UIViewController::willRotateToInterfaceOrientationDuration>(
        [](UIViewController& controller, auto& original, UIInterfaceOrientation to, double duration) {
          auto window = controller.view()->window();
          if (window && announcedController(*window).root() == &controller)
            NSNotificationCenter::defaultCenter()->postNotificationNameObjectUserInfo(
                QWUIDeviceOrientationWillChangeNotification, window->rootViewController(),
                dictionaryOf({{"orientation", box(int64_t(to))}, {"duration", box(float(duration))}}));
          original(to, duration);
        });
