#include "framework/Classes/Debugger/Public/UIView+QWViewController.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWPopoverController.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Views/UIWindow.h"

// Classes of controllers that show other controllers, and the property that returns those. Classes that aren't linked
// are skipped.
static constexpr struct {
  const char *className, *property;
} containerClasses[] = {{"UINavigationController", "topViewController"},
                        {"UISplitViewController", "viewControllers"},
                        {"UITabBarController", "viewControllers"},
                        {"UIPageViewController", "viewControllers"},
                        {"QWContainerViewController", "selectedViewController"},
                        {"QWSplitViewController", "viewControllers"},
                        {"UIViewController", "modalViewController"}};

static void addShownControllers(const Object& controllers, NSMutableArray& all) {
  if (auto list = as<NSArray>(controllers))
    for (auto& each : list) addShownControllers(each, all);
  auto screen = as<UIViewController>(controllers);
  if (!screen || !screen->isViewLoaded()) return;
  all.addObject(screen);
  for (auto& containerClass : containerClasses)
    if (auto type = Class::named(containerClass.className); type && screen->isa().isKindOf(*type))
      addShownControllers(screen->valueForKey(containerClass.property), all);
}
Array findControllersDisplayedInWidow(const Ref<UIWindow>& window) {
  auto all = make<NSMutableArray>();
  Object root = window ? window->rootViewController() : nullptr;
  auto first = window ? window->subviews()->firstObject() : nullptr;
  addShownControllers(root || !first ? root : first->valueForKey("_viewDelegate"), *all);
  if (auto popovers = QWPopoverManager::sharedInstance()->nonRetainedPopoverControllerValues())
    for (auto& value : popovers)
      if (auto popover = as<QWPopoverController>(as<NSValue>(value)->nonretainedObjectValue()))
        addShownControllers(popover->contentViewController(), *all);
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
