// The part of QWContainerViewController that fills the bars around a container. Each container copies the navigation
// item of its selected child into its own item, from which the next outer container copies it. The child's title is set
// on the outermost controller directly, and its toolbar items on each controller up to that one.
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/UI/Public/Controllers/Containers/QWContainerViewController.h"
#include "platform/UIKit/Bars/UINavigationItem.h"

// Returns null for a controller inside a row of a list, because it must not change the bars around the list.
static Ref<QWViewController> parentController(const Ref<QWViewController>& controller) {
  return controller->isInListRow() ? nullptr : as<QWViewController>(containerViewController(*controller));
}
Ref<UINavigationItem> QWContainerViewController::shownNavigationItem() {
  Ref<QWViewController> controller = this;
  for (auto next = parentController(controller); next && !is<QWContainerViewController>(next);
       next = parentController(next))
    controller = next;
  return controller->navigationItem();
}
static Ref<QWViewController> outermostParent(Ref<QWViewController> controller) {
  while (auto next = parentController(controller)) controller = next;
  return controller;
}

using PresentsItems = bool (QWContainerViewController::*)() const;
constexpr PresentsItems inNavigationBar =
    &QWContainerViewController::presentsSelectedViewControllerItemsInNavigationBar;
constexpr PresentsItems inToolbar = &QWContainerViewController::presentsSelectedViewControllerItemsInToolbar;

static bool isSelectedInParents(Ref<QWViewController> controller, PresentsItems presentsItems) {
  for (auto next = parentController(controller); next; next = parentController(controller = next)) {
    auto container = as<QWContainerViewController>(next);
    if (container && (container->selectedViewController() != controller || !(*container.*presentsItems)()))
      return false;
  }
  return true;
}
static Ref<UIViewController> innermostSelectedChild(Ref<UIViewController> child, PresentsItems presentsItems) {
  for (;;) {
    auto container = as<QWContainerViewController>(child);
    auto next = container && (*container.*presentsItems)() ? container->selectedViewController() : nullptr;
    if (!next) return child;
    child = next;
  }
}

void QWContainerViewController::setNavigationItemFromViewController(const Ref<UIViewController>& child) {
  QWBindingsContext context(subControllerNavigationItemBindings());
  if (!child) return;
  if (presentsSelectedViewControllerItemsInNavigationBar()) bindNavigationItemOf(child);
  if (!presentsSelectedViewControllerItemsInToolbar()) return;
  auto owner = innermostSelectedChild(child, inToolbar);
  showToolbarItems(owner->toolbarItems(), owner);
}

// Single items come first, because setting one removes a list that has less than two buttons.
static constexpr const char* itemKeys[] = {"leftBarButtonItem",
                                           "leftBarButtonItems",
                                           "rightBarButtonItem",
                                           "rightBarButtonItems",
                                           "backBarButtonItem",
                                           "title",
                                           "prompt",
                                           "titleView"};

void QWContainerViewController::bindNavigationItemOf(const Ref<UIViewController>& child) {
  Weak<QWContainerViewController> self = this;
  Weak<UIViewController> observedChild = child;
  bindExecuteBlockImmediatlyWithBlock(child, "title", true, [=](auto&) {
    auto container = self.get();
    if (auto child = observedChild.get(); container && child) container->updateTitleFrom(child);
  });
  auto from = child->navigationItem(), to = shownNavigationItem();
  for (std::string_view itemKey : itemKeys) {
    if (itemKey == "titleView" && !presentsTitleViewOfChild()) continue;
    bindExecuteBlockImmediatlyWithBlock(
        from, itemKey, true, [=, from = Weak<UINavigationItem>(from), to = Weak<UINavigationItem>(to)](auto&) {
          auto item = from.get(), shownItem = to.get();
          if (item && shownItem) shownItem->setValueForKey(item->valueForKey(itemKey), itemKey);
        });
  }
}
void QWContainerViewController::updateTitleFrom(const Ref<UIViewController>& child) {
  if (isSelectedInParents(this, inNavigationBar) && innermostSelectedChild(child, inNavigationBar) == child)
    outermostParent(this)->setTitle(child->title());
}
// Each controller gets the toolbar items that the next inner one returns, because a split returns the items of all its
// children.
void QWContainerViewController::showToolbarItems(const Array& newItems, const Ref<UIViewController>& owner) {
  if (!isSelectedInParents(this, inToolbar)) return setToolbarItems(newItems);
  auto items = newItems;
  for (Ref<QWViewController> controller = this; controller; controller = parentController(controller)) {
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
// Copies the child's items again, because styling may have changed them.
void QWContainerViewController::applyStyleForNavigation() {
  super::applyStyleForNavigation();
  updateBars();
}

void QWContainerViewController::removeBarItems() {
  setNavigationItemFromViewController(nullptr);
  if (presentsSelectedViewControllerItemsInToolbar()) showToolbarItems(nullptr, this);
  if (!presentsSelectedViewControllerItemsInNavigationBar()) return;
  auto item = shownNavigationItem();
  for (auto itemKey : itemKeys) item->setValueForKey(nullptr, itemKey);
  auto outer = as<QWContainerViewController>(parentController(this));
  outer ? outer->updateBars() : outermostParent(this)->setTitle(nullptr);
  if (isViewDisplayed()) applyStylesheet(false);
}
