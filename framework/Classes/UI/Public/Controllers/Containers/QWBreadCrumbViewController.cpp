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

void QWBreadCrumbViewController::pushViewControllerAnimated(const Ref<UIViewController>& newController, bool animated) {
  auto controller = newController;
  auto path = viewControllers() ? viewControllers() : make<NSArray>();
  if (!controller || path->indexOfObjectIdenticalTo(controller) != NSNotFound)
    return assertionFailure("the pushed controller is null or already on the path");
  replaceViewControllers(path->arrayByAddingObject(controller), selectedIndex());
  updateTabBarItems();
  presentViewControllerAtIndexWithTransition(path->count(),
                                             animated ? QWContainerTransitionPushFromRight : QWContainerTransitionNone);
}
// Limits the selected index, because presentViewControllerAtIndexWithTransition stores any index before the view is
// loaded.
uint64_t QWBreadCrumbViewController::depth() const {
  auto count = viewControllers() ? viewControllers()->count() : 0;
  return count ? std::min<uint64_t>(selectedIndex(), count - 1) : 0;
}
void QWBreadCrumbViewController::popViewControllerAnimated(bool animated) {
  if (depth() > 0) goBackTo(depth() - 1, animated ? QWContainerTransitionPushFromLeft : QWContainerTransitionNone);
}
void QWBreadCrumbViewController::popToRootViewControllerAnimated(bool animated) {
  if (depth() > 0) goBackTo(0, animated ? QWContainerTransitionPushFromLeft : QWContainerTransitionNone);
}
void QWBreadCrumbViewController::tabViewDidSelectItemAtIndex(const Ref<QWTabView>&, uint64_t index) {
  if (index == selectedIndex()) return;
  if (auto willSelect = willSelectViewControllerBlock()) willSelect(this, index);
  goBackTo(index, QWContainerTransitionNone);
  if (auto didSelect = didSelectViewControllerBlock()) didSelect(this, index);
}
// Returns to an earlier screen and removes the screens after it. As soon as the earlier screen appears, it may push
// others, which stay. So the removed screens are listed before it appears.
void QWBreadCrumbViewController::goBackTo(uint64_t index, int64_t transition) {
  auto path = viewControllers();
  if (index >= path->count()) return;
  auto removed = path->subarrayWithRange({index + 1, path->count() - index - 1});
  presentViewControllerAtIndexWithTransition(index, transition);
  path = without(viewControllers(), removed);
  replaceViewControllers(path, path->count() - 1);
  updateTabBarItems();
}
