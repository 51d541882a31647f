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

// A navigation in a container begins where that one does.
static bool isBefore7() { return QWOSVersion()->doubleValue() < 7; }
static void keepBelowStatusBar(UIViewController& controller) {
  auto navigation = as<UINavigationController>(Ref<UIViewController>(&controller));
  if (!navigation) return;
  navigation->setWantsFullScreenLayout(false);
  auto bar = navigation->navigationBar();
  bar->setFrame({{bar->frame().origin.x, 0}, bar->frame().size});
}

void setContainerViewController(UIViewController& controller, const Ref<UIViewController>& given) {
  Ref<UIViewController> next = given;
  bool leaves = !next && container(controller) && controller.isViewLoaded();
  if (leaves) controller.view()->removeFromSuperview();
  controller.change("containerViewController", [&] {
    if (auto link = containerViewControllerRef(controller))
      link->setObject(next);
    else
      containerViewControllerRef.set(controller, QWWeakRef::weakRefWithObject(next));
  });
  next ? next->addChildViewController(&controller) : controller.removeFromParentViewController();
  if (next && isBefore7()) keepBelowStatusBar(controller);
}

[[maybe_unused]] static const bool extended =
    UIViewController::theClass().extend({property<containerViewControllerRef>(),
                                         computed<container, setContainerViewController>("containerViewController")});

[[maybe_unused]] static const bool hooked =
    exchange<UIViewController, &UIViewController::interfaceOrientation>([](UIViewController& controller, auto& former) {
      Ref<UIViewController> around = container(controller);
      if (!around) around = controller.navigationController();
      return around ? around->interfaceOrientation() : former();
    });
