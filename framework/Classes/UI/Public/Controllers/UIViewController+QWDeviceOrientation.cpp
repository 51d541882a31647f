#include "framework/Classes/UI/Public/Controllers/UIViewController+QWDeviceOrientation.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Runtime/Exchange.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Controllers/UIViewController.h"

[[maybe_unused]] static const bool hooked =
    exchange<UIViewController, &UIViewController::willRotateToInterfaceOrientationDuration>(
        [](UIViewController& controller, auto& former, UIInterfaceOrientation to, double duration) {
          auto window = controller.view()->window();
          if (window && window->rootViewController().root() == &controller)
            NSNotificationCenter::defaultCenter()->postNotificationNameObjectUserInfo(
                QWUIDeviceOrientationWillChangeNotification, &controller,
                dictionaryOf({{"orientation", box(int64_t(to))}, {"duration", box(float(duration))}}));
          former(to, duration);
        });
