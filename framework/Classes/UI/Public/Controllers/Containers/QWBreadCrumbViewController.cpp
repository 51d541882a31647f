#include "framework/Classes/UI/Public/Controllers/Containers/QWBreadCrumbViewController.h"

#include "platform/UIKit/Views/ListOf.h"

IMPLEMENT(QWBreadCrumbViewController)

void QWBreadCrumbViewController::setViewControllers(Array viewControllers) {
  auto path = listOf<UIViewController>(viewControllers);
  replaceViewControllers(path, path->count() - 1);
  updateTabBarItems();
  if (isViewDisplayed()) presentViewControllerAtIndexWithTransition(selectedIndex(), 0);
}
void QWBreadCrumbViewController::loadView() {
  super::loadView();
  tabBar()->setStyle(QWTabViewStyleLeft);
  setStyle(QWTabViewControllerStyleBottom);
}

void QWBreadCrumbViewController::pushViewControllerAnimated(const Ref<UIViewController>& given, bool animated) {
  auto controller = given;
  auto path = viewControllers() ? viewControllers() : make<NSArray>();
  if (!controller || path->indexOfObjectIdenticalTo(controller) != NSNotFound)
    return assertionFailure("a controller is pushed that is missing, or already on the path");
  replaceViewControllers(path->arrayByAddingObject(controller), selectedIndex());
  updateTabBarItems();
  presentViewControllerAtIndexWithTransition(path->count(),
                                             animated ? QWContainerTransitionPushFromRight : QWContainerTransitionNone);
}
void QWBreadCrumbViewController::popViewControllerAnimated(bool animated) {
  if (selectedIndex() > 0)
    goBack(selectedIndex() - 1, animated ? QWContainerTransitionPushFromLeft : QWContainerTransitionNone);
}
void QWBreadCrumbViewController::popToRootViewControllerAnimated(bool animated) {
  if (selectedIndex() > 0) goBack(0, animated ? QWContainerTransitionPushFromLeft : QWContainerTransitionNone);
}
void QWBreadCrumbViewController::tabViewDidSelectItemAtIndex(const Ref<QWTabView>&, uint64_t index) {
  if (index == selectedIndex()) return;
  if (auto will = willSelectViewControllerBlock()) will(this, index);
  goBack(index, QWContainerTransitionNone);
  if (auto did = didSelectViewControllerBlock()) did(this, index);
}
void QWBreadCrumbViewController::goBack(uint64_t index, int64_t transition) {
  presentViewControllerAtIndexWithTransition(index, transition);
  replaceViewControllers(viewControllers()->subarrayWithRange({0, index + 1}), index);
  updateTabBarItems();
}
