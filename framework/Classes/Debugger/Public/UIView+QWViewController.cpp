#include "framework/Classes/Debugger/Public/UIView+QWViewController.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWPopoverController.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Views/UIWindow.h"

// What shows other screens, where there is such a class, and the key under which it answers them.
static constexpr struct {
  const char *kind, *shown;
} hosts[] = {{"UINavigationController", "topViewController"},
             {"UISplitViewController", "viewControllers"},
             {"UITabBarController", "viewControllers"},
             {"UIPageViewController", "viewControllers"},
             {"QWContainerViewController", "selectedViewController"},
             {"QWSplitViewController", "viewControllers"},
             {"UIViewController", "modalViewController"}};

static void add(const Object& shown, NSMutableArray& all) {
  if (auto several = as<NSArray>(shown))
    for (auto& each : several) add(each, all);
  auto screen = as<UIViewController>(shown);
  if (!screen || !screen->isViewLoaded()) return;
  all.addObject(screen);
  for (auto& host : hosts)
    if (auto kind = Class::named(host.kind); kind && screen->isa().isKindOf(*kind))
      add(screen->valueForKey(host.shown), all);
}
Array findControllersDisplayedInWidow(const Ref<UIWindow>& window) {
  auto all = make<NSMutableArray>();
  Object root = window ? window->rootViewController() : nullptr;
  auto first = window ? window->subviews()->firstObject() : nullptr;
  add(root || !first ? root : first->valueForKey("_viewDelegate"), *all);
  if (auto popovers = QWPopoverManager::sharedInstance()->nonRetainedPopoverControllerValues())
    for (auto& value : popovers)
      if (auto popover = as<QWPopoverController>(as<NSValue>(value)->nonretainedObjectValue()))
        add(popover->contentViewController(), *all);
  return all;
}

Ref<UIViewController> findParentActivity(const Ref<UIView>& view) {
  auto screens = view ? findControllersDisplayedInWidow(view->window()) : make<NSArray>();
  for (auto around = view; around; around = around->superview())
    for (auto& screen : screens)
      if (as<UIViewController>(screen)->view() == around) return as<UIViewController>(screen);
  return {};
}

String computeMetricsPath(const Ref<UIView>& view) {
  std::string path;
  for (auto v = view; v && v->superview(); v = v->superview())
    path = std::to_string(v->superview()->subviews()->indexOfObjectIdenticalTo(v)) + (path.empty() ? "" : "/") + path;
  return path;
}
