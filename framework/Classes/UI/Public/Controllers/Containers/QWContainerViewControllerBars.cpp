// What stands in the bars around a container. Each container writes the navigation item of its selected child into its
// own, and the one around it passes that on. Title and toolbar items go straight to the outermost one.
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/UI/Public/Controllers/Containers/QWContainerViewController.h"
#include "platform/UIKit/Bars/UINavigationItem.h"

// A row of a list has no part in the bars around the list.
static Ref<QWViewController> around(const Ref<QWViewController>& controller) {
  return controller->isInListRow() ? nullptr : as<QWViewController>(containerViewController(*controller));
}
Ref<UINavigationItem> QWContainerViewController::shownNavigationItem() {
  Ref<QWViewController> controller = this;
  for (auto next = around(controller); next && !is<QWContainerViewController>(next); next = around(next))
    controller = next;
  return controller->navigationItem();
}
static Ref<QWViewController> outermostOf(Ref<QWViewController> controller) {
  while (auto next = around(controller)) controller = next;
  return controller;
}

using Presents = bool (QWContainerViewController::*)() const;
constexpr Presents inNavigationBar = &QWContainerViewController::presentsSelectedViewControllerItemsInNavigationBar;
constexpr Presents inToolbar = &QWContainerViewController::presentsSelectedViewControllerItemsInToolbar;

static bool isInSight(Ref<QWViewController> controller, Presents presents) {
  for (auto next = around(controller); next; next = around(controller = next)) {
    auto container = as<QWContainerViewController>(next);
    if (container && (container->selectedViewController() != controller || !(*container.*presents)())) return false;
  }
  return true;
}
static Ref<UIViewController> innermost(Ref<UIViewController> child, Presents presents) {
  for (;;) {
    auto container = as<QWContainerViewController>(child);
    auto next = container && (*container.*presents)() ? container->selectedViewController() : nullptr;
    if (!next) return child;
    child = next;
  }
}

void QWContainerViewController::setNavigationItemFromViewController(const Ref<UIViewController>& child) {
  QWBindingsContext context(subControllerNavigationItemBindings());
  if (!child) return;
  if (presentsSelectedViewControllerItemsInNavigationBar()) bindNavigationItemOf(child);
  if (!presentsSelectedViewControllerItemsInToolbar()) return;
  auto owner = innermost(child, inToolbar);
  showToolbarItems(owner->toolbarItems(), owner);
}

// Single items are written first: they take the place of a list of one.
static constexpr const char* parts[] = {"leftBarButtonItem",
                                        "leftBarButtonItems",
                                        "rightBarButtonItem",
                                        "rightBarButtonItems",
                                        "backBarButtonItem",
                                        "title",
                                        "prompt",
                                        "titleView"};

void QWContainerViewController::bindNavigationItemOf(const Ref<UIViewController>& child) {
  Weak<QWContainerViewController> self = this;
  Weak<UIViewController> followed = child;
  bindExecuteBlockImmediatlyWithBlock(child, "title", true, [=](auto&) {
    auto container = self.get();
    if (auto shown = followed.get(); container && shown) container->updateTitleFrom(shown);
  });
  auto from = child->navigationItem(), to = shownNavigationItem();
  for (std::string_view part : parts) {
    if (part == "titleView" && !presentsTitleViewOfChild()) continue;
    bindExecuteBlockImmediatlyWithBlock(
        from, part, true, [=, from = Weak<UINavigationItem>(from), to = Weak<UINavigationItem>(to)](auto&) {
          auto item = from.get(), own = to.get();
          if (item && own) own->setValueForKey(item->valueForKey(part), part);
        });
  }
}
void QWContainerViewController::updateTitleFrom(const Ref<UIViewController>& child) {
  if (isInSight(this, inNavigationBar) && innermost(child, inNavigationBar) == child)
    outermostOf(this)->setTitle(child->title());
}
// A split puts together what its children answer: so each controller on the way has them too.
void QWContainerViewController::showToolbarItems(const Array& given, const Ref<UIViewController>& owner) {
  if (!isInSight(this, inToolbar)) return setToolbarItems(given);
  auto items = given;
  for (Ref<QWViewController> controller = this; controller; controller = around(controller)) {
    controller->setToolbarItems(items);
    items = controller->toolbarItems();
  }
  if (auto screen = as<QWViewController>(owner)) screen->applyStyleForToolbar();
}

void QWContainerViewController::updateBars() {
  auto child = selectedViewController();
  if (!showsView(child)) return;
  if (auto container = as<QWContainerViewController>(child)) container->updateBars();
  setNavigationItemFromViewController(child);
}
// The pass has dressed the child's items as the container's own.
void QWContainerViewController::applyStyleForNavigation() {
  super::applyStyleForNavigation();
  updateBars();
}

void QWContainerViewController::clearBars() {
  setNavigationItemFromViewController(nullptr);
  if (presentsSelectedViewControllerItemsInToolbar()) showToolbarItems(nullptr, this);
  if (!presentsSelectedViewControllerItemsInNavigationBar()) return;
  auto item = shownNavigationItem();
  for (auto part : parts) item->setValueForKey(nullptr, part);
  auto outer = as<QWContainerViewController>(around(this));
  outer ? outer->updateBars() : outermostOf(this)->setTitle(nullptr);
  if (isViewDisplayed()) applyStylesheet(false);
}
