#include "framework/Classes/UI/Public/Controllers/UIViewController+QWDeviceOrientation.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Runtime/Exchange.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Controllers/UIViewController.h"

// The root may be covered by what it presents: then the first one on the screen turns in its place.
static Ref<UIViewController> firstOnScreen(const UIWindow& window) {
  auto controller = window.rootViewController();
  while (controller && !(controller->isViewLoaded() && controller->view()->window()))
    controller = controller->presentedViewController();
  return controller;
}

[[maybe_unused]] static const bool hooked =
    exchange<UIViewController, &UIViewController::willRotateToInterfaceOrientationDuration>(
        [](UIViewController& controller, auto& former, UIInterfaceOrientation to, double duration) {
          auto window = controller.view()->window();
          if (window && firstOnScreen(*window).root() == &controller)
            NSNotificationCenter::defaultCenter()->postNotificationNameObjectUserInfo(
                QWUIDeviceOrientationWillChangeNotification, window->rootViewController(),
                dictionaryOf({{"orientation", box(int64_t(to))}, {"duration", box(float(duration))}}));
          former(to, duration);
        });
