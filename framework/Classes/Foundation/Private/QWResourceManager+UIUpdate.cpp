/*
 * Walks from the root controller of each window through presented and contained controllers and
 * calls resourceManagerReloadUI on those whose views are loaded. The implementation registered at
 * the end queues the work: it shows a title, then resets the styles on the main queue and sends
 * the controller through disappearing and appearing. The set of visited controllers is shared by
 * the whole walk.
 */
#include <algorithm>

#include "framework/Classes/Foundation/Private/QWResourceManager+UIUpdate.h"
#include "framework/Classes/Foundation/Private/TypedTexts.h"
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceManager.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Bars/UIBarButtonItem.h"
#include "platform/UIKit/Bars/UINavigationBar.h"
#include "platform/UIKit/Bars/UINavigationItem.h"
#include "platform/UIKit/Bars/UIToolbar.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Views/UIWindow.h"

// ---- all view controllers

static bool isContainer(const UIViewController& controller) {
  // The classes are looked up by name, and a name without a class is skipped.
  for (auto name : {"QWContainerViewController", "QWSplitViewController", "UINavigationController"})
    if (auto c = Class::named(name); c && controller.isa().isKindOf(*c)) return true;
  return false;
}

// Reloads each view controller only once, even if several others refer to it.
static void reloadViewController(const Ref<UIViewController>& controller, NSMutableSet& visited) {
  // A controller whose view isn't loaded ends the walk here, so controllers reachable only through
  // it aren't updated either. The set also ends cycles of controllers that refer to each other.
  if (!controller || visited.containsObject(controller) || !controller->isViewLoaded()) return;
  visited.addObject(controller);
  resourceManagerReloadUI(*controller);
  reloadViewController(controller->modalViewController(), visited);
  reloadViewController(controller->presentedViewController(), visited);
  // Accepts a null list. It iterates over a copy, because an override of resourceManagerReloadUI
  // may change the controller's list during the walk.
  auto reloadAll = [&](const Array& controllers) {
    if (controllers)
      for (auto& child : controllers->copied()) reloadViewController(as<UIViewController>(child), visited);
  };
  // Controllers found here are often child view controllers, too. The second call then skips them,
  // because they are in the set.
  if (isContainer(*controller)) reloadAll(as<NSArray>(controller->valueForKey("viewControllers")));
  reloadAll(controller->childViewControllers());
}

void reloadUI() {
  auto visited = make<NSMutableSet>();
  for (auto& window : UIApplication::sharedApplication()->windows()->copied())
    reloadViewController(as<UIWindow>(window)->rootViewController(), *visited);
  // Doesn't wait for the queued reloads, which set and clear the title themselves.
  QWResourceManager::setHudTitle(nullptr);
}

// ---- a single view controller

static void disappearAndAppear(UIViewController& controller) {
  // Tested when the job runs, because the controller may have left the window since it was queued.
  // isViewLoaded() comes first, as view() would load a missing view.
  if (!controller.isViewLoaded() || !controller.view()->window() || !controller.isShown()) return;
  // The texts must be recorded before the calls below, which may replace the fields, and restored
  // after the last of them.
  TypedTexts typed(controller.view());
  invalidateStylesheetForAllViews(controller);
  controller.viewWillDisappear(false);
  controller.viewDidDisappear(false);
  controller.viewWillAppear(false);
  controller.viewDidAppear(false);
  typed.restore();
}

static String reloadTitle(UIViewController& controller) {
  // Asks for the operation first, because valueForKey fails for an unknown key. A FilmController
  // with the name "Films" gives "Reloading 'FilmController : Films'".
  auto name = hasOperation(controller, "name") ? controller.valueForKey("name") : Object();
  auto& className = controller.isa().name();
  return name ? format("Reloading '%@ : %@'", className, name) : format("Reloading '%@'", className);
}

// The queue shows the titles one after the other. The reference to the view controller is moved along, so that it is
// released on the main thread.
static void reloadLater(UIViewController& controller) {
  // Allocated and never deleted, so the queue is still valid while static objects are destroyed at
  // exit.
  static auto& queue = *new auto(make<DispatchQueue>("com.gloamridge.QWStyleManager.reload"));
  // The title is built here, before the job runs, so the queue's thread doesn't read the
  // controller's properties. Without `mutable`, std::move would copy the captured reference
  // instead of moving it.
  queue->async([controller = Ref<UIViewController>(&controller), title = reloadTitle(controller)]() mutable {
    QWResourceManager::setHudTitle(title);
    DispatchQueue::mainQueue()->async([controller = std::move(controller)] {
      disappearAndAppear(*controller);
      QWResourceManager::setHudTitle(nullptr);
    });
  });
}

static void invalidateStylesheetForButton(const Object& button) {
  if (auto item = as<UIBarButtonItem>(button)) invalidateStylesheetForView(item->customView());
}
void invalidateStylesheetForAllViews(UIViewController& controller) {
  // Views in properties are reset even if they aren't in the view hierarchy at the moment.
  for (auto& descriptor : allViewsPropertyDescriptorsForClass(controller.isa()))
    invalidateStylesheetForView(as<UIView>(controller.valueForKey(descriptor->name())));

  auto item = controller.navigationItem();
  invalidateStylesheetForView(item->titleView());
  for (auto& button : {item->leftBarButtonItem(), item->rightBarButtonItem()}) invalidateStylesheetForButton(button);
  for (auto& list : {item->leftBarButtonItems(), item->rightBarButtonItems(), controller.toolbarItems()})
    if (list) std::for_each(list->begin(), list->end(), invalidateStylesheetForButton);
  // These bars belong to the navigation controller, so a walk through the controller's own views
  // wouldn't reach them.
  if (auto navigation = controller.navigationController()) {
    invalidateStylesheetForView(navigation->navigationBar());
    invalidateStylesheetForView(navigation->toolbar());
  }
}

void invalidateStylesheetForView(const Ref<UIView>& view) {
  if (!view) return;
  // Views without this property are left as they are, but their subviews are still visited.
  if (hasOperation(*view, "appliedStyle")) view->setValueForKey(nullptr, "appliedStyle");
  for (auto& subview : view->subviews()->copied()) invalidateStylesheetForView(as<UIView>(subview));
}

static void reloadAllOfUI(Class&) { reloadUI(); }
// Runs during static initialization. reloadLater becomes the implementation for UIViewController,
// which subclasses can override.
static const bool extended =
    UIViewController::theClass().extend({resourceManagerReloadUI.implementedBy<reloadLater>()}) &&
    QWResourceManager::theClass().extend({operation<reloadAllOfUI>("reloadUI")});
