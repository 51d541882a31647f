#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"
#include "framework/Classes/UI/Public/Controllers/Containers/UIViewController+QWContainerViewController.h"
#include "platform/Runtime/Computed.h"
#include "platform/Runtime/Exchange.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Device/UIDevice.h"

static Ref<UIViewController> container(UIViewController& controller) {
  auto link = containerViewControllerRef(controller);
  return link ? as<UIViewController>(link->object()) : nullptr;
}

// Before system version 7, a navigation controller leaves space for the status bar. Inside a container, that space
// would be an empty strip.
static bool isBefore7() { return QWOSVersion()->doubleValue() < 7; }
static void removeStatusBarSpace(UIViewController& controller) {
  auto navigation = as<UINavigationController>(Ref<UIViewController>(&controller));
  if (!navigation) return;
  navigation->setWantsFullScreenLayout(false);
  auto bar = navigation->navigationBar();
  bar->setFrame({{bar->frame().origin.x, 0}, bar->frame().size});
}

void setContainerViewController(UIViewController& controller, const Ref<UIViewController>& newContainer) {
  Ref<UIViewController> parent = newContainer;
  bool isRemoved = !parent && container(controller) && controller.isViewLoaded();
  if (isRemoved) controller.view()->removeFromSuperview();
  controller.change("containerViewController", [&] {
    if (auto link = containerViewControllerRef(controller))
      link->setObject(parent);
    else
      containerViewControllerRef.set(controller, QWWeakRef::weakRefWithObject(parent));
  });
  parent ? parent->addChildViewController(&controller) : controller.removeFromParentViewController();
  if (parent && isBefore7()) removeStatusBarSpace(controller);
}

[[maybe_unused]] static const bool extended =
    UIViewController::theClass().extend({property<containerViewControllerRef>(),
                                         computed<container, setContainerViewController>("containerViewController")});

[[maybe_unused]] static const bool hooked = exchange<UIViewController, &UIViewController::interfaceOrientation>(
    [](UIViewController& controller, auto& original) {
      Ref<UIViewController> parent = container(controller);
      if (!parent) parent = controller.navigationController();
      return parent ? parent->interfaceOrientation() : original();
    });
