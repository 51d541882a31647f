/*
 * Follows the links between controllers until none is left. The start must not be null, as it is
 * dereferenced at once, and the links must not form a cycle.
 */
#include "framework/Classes/UI/Public/Controllers/Containers/UIViewController+QWContainerViewController.h"
#include "framework/Classes/UI/Public/Controllers/UIViewController+QWHierarchy.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

Ref<UIViewController> topMostRootPresentedViewController(const Ref<UIViewController>& controller) {
  for (auto last = controller;;) {
    auto next = last->presentedViewController();
    if (!next) next = containerViewController(*last);
    if (!next) next = last->navigationController();
    if (!next) return last;
    last = next;
  }
}
