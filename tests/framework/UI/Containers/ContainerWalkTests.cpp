// Changes nested containers at random while their transitions are still running. In the end, the screen and the bar
// must show what the innermost selected child would show on its own.
#include <random>

#include "framework/Classes/UI/Public/Controllers/Containers/QWBreadCrumbViewController.h"
#include "framework/Classes/UI/Public/Controllers/Containers/QWSegmentedViewController.h"
#include "framework/Classes/UI/Public/Controllers/Containers/QWSplitViewController.h"
#include "tests/framework/UI/Containers/Screens.h"

namespace {

class ContainerWalks : public ContainerTest {
 protected:
  ContainerWalks() {
    auto sheet =
        "{'UIViewController':{'navigationController':{'navigationBar':{'titleView':{'fontSize':17},"
        "'rightBarButtonItem':{'defaultTextColor':'0xFF0000'}}}}}";
    QWStyleManager::defaultManager()->loadContentOfFile(folder.write("walk.style", sheet));
  }
  ~ContainerWalks() override {
    UIApplication::sharedApplication()->rotateToInterfaceOrientation(orientation);
    settle();
  }
  int randomBelow(size_t count) { return int(random() % count); }

  Ref<QWViewController> newChild() {
    static const char* titles[] = {"A", nullptr, "C", "D"};
    auto controller = make<QWViewController>();
    controller->setTitle(titles[randomBelow(4)]);
    auto button = [&] {
      return make<UIBarButtonItem>(format("%d", randomBelow(100)), UIBarButtonItemStylePlain, nullptr, Selector());
    };
    auto item = controller->navigationItem();
    switch (randomBelow(4)) {
      case 0: item->setRightBarButtonItem(button()); break;
      case 1: item->setRightBarButtonItems(arrayOf(button(), button())); break;
      case 2: controller->setRightButton(button()); break;
    }
    controller->setToolbarItems(arrayOf(button()));
    children.push_back(controller);
    return controller;
  }
  void newContainers() {
    children.clear();
    segments = randomBelow(2) ? make<QWSegmentedViewController>(arrayOf(newChild(), newChild())) : nullptr;
    innerContainer = segments ? segments : make<QWContainerViewController>(arrayOf(newChild(), newChild()));
    innerContainer->setTitle("Inner");
    crumbs = make<QWBreadCrumbViewController>(arrayOf(newChild(), newChild()));
    crumbs->setTitle("Crumbs");
    outerContainer = make<QWContainerViewController>(arrayOf(innerContainer, newChild(), crumbs));
    outerContainer->setTitle("Outer");
    split = randomBelow(3) ? nullptr : make<QWSplitViewController>(arrayOf(newChild(), outerContainer));
    root = outerContainer;
    if (split) root = split;
  }

  void takeStep(std::string& walk) {
    auto& container = randomBelow(2) ? outerContainer : innerContainer;
    static constexpr int64_t transitions[] = {0, QWContainerTransitionPushFromLeft, 0x100000};
    auto index = uint64_t(randomBelow(3));
    bool animated = randomBelow(2);
    auto record = [&](const char* what) {
      walk +=
          format(", %s %s %d%s", what, container == outerContainer ? "outer" : "inner", int(index), animated ? "!" : "")
              ->utf8();
    };
    switch (randomBelow(14)) {
      case 0:
      case 1:
      case 2:
        record("present");
        return container->presentViewControllerAtIndexWithTransition(index, transitions[randomBelow(3)]);
      case 3: record("select"); return container->setSelectedIndex(index);
      case 4: record("push"); return crumbs->pushViewControllerAnimated(newChild(), animated);
      case 5: record("pop"); return crumbs->popViewControllerAnimated(animated);
      case 6: record("root"); return crumbs->popToRootViewControllerAnimated(animated);
      case 7: {
        auto items = crumbs->isViewLoaded() ? crumbs->tabBar()->items() : make<NSArray>();
        record("tap");
        if (index < items->count()) crumbs->tabBar()->buttonClicked(items[index]);
        return;
      }
      case 8: return children[size_t(randomBelow(children.size()))]->setTitle(format("T%d", randomBelow(100)));
      case 9: return outerContainer->reapplyStylesheet();
      case 10:
        record("turn");
        return UIApplication::sharedApplication()->rotateToInterfaceOrientation(
            animated ? UIInterfaceOrientationPortrait : UIInterfaceOrientationLandscapeLeft);
      case 11:
        record("place");
        if (segments) segments->setSegmentPosition(QWSegmentedViewControllerPosition(randomBelow(4)));
        return;
      case 12:
        record("panel");
        if (split)
          split->setViewControllersAnimationDurationStartAnimationBlockAnimationBlockEndAnimationBlock(
              randomBelow(2) ? arrayOf(outerContainer) : arrayOf(newChild(), outerContainer), animated ? 0.4 : 0,
              nullptr, nullptr, nullptr);
        return;
      case 13:
        record("cover");
        if (navigation->viewControllers()->count() > 1)
          navigation->popViewControllerAnimated(animated);
        else
          navigation->pushViewControllerAnimated(make<UIViewController>(), animated);
    }
  }
  void returnToRoot() {
    settle();
    navigation->popToRootViewControllerAnimated(false);
    settle();
  }

  // Each selected child must be in front and must have been notified that it appeared. No other child may count as
  // visible, unless it is covered.
  void expectConsistentState(const std::string& walk) {
    Ref<UIViewController> child = outerContainer;
    while (auto container = as<QWContainerViewController>(child)) {
      child = container->selectedViewController();
      ASSERT_TRUE(child->isViewLoaded() && child->hasAppeared()) << walk;
      ASSERT_EQ(container->containerView()->subviews()->lastObject(), child->view()) << walk;
      ASSERT_EQ(child->view()->frame(), container->containerView()->bounds()) << walk;
    }
    for (auto& child : children) ASSERT_EQ(child->isShown(), child->isViewLoaded() && child->view()->window()) << walk;
    bool isSegmented = segments && outerContainer->selectedViewController() == segments;
    auto segmentPosition = isSegmented ? segments->segmentPosition() : QWSegmentedViewControllerPositionTop;
    if (segmentPosition == QWSegmentedViewControllerPositionNavigationBar)
      ASSERT_EQ(root->navigationItem()->titleView(), segments->segmentedControl()) << walk;
    else
      ASSERT_EQ(barOf(*root), barOf(*child)) << walk;
    if (segmentPosition == QWSegmentedViewControllerPositionToolbar)
      ASSERT_TRUE(segments->segmentedControl()->isDescendantOfView(navigation->toolbar())) << walk;
    else
      ASSERT_EQ(outerContainer->toolbarItems(), child->toolbarItems()) << walk;
    bool isCovered =
        !isSegmented && innerContainer->isShown();  // the covered container keeps the toolbar that it has shown
    bool hasToolbar = segmentPosition == QWSegmentedViewControllerPositionToolbar;
    ASSERT_TRUE(isCovered || navigation->toolbarHidden() != hasToolbar) << walk;
    ASSERT_EQ(crumbs->selectedIndex() + 1, crumbs->viewControllers()->count()) << walk;
    auto bar = crumbs->tabBar();
    ASSERT_TRUE(!bar || bar->items()->count() == crumbs->viewControllers()->count()) << walk;
  }

  UIInterfaceOrientation orientation = UIApplication::sharedApplication()->statusBarOrientation();
  std::mt19937 random;
  std::vector<Ref<QWViewController>> children;
  Ref<QWViewController> root;
  Ref<QWSplitViewController> split;
  Ref<QWContainerViewController> outerContainer, innerContainer;
  Ref<QWSegmentedViewController> segments;
  Ref<QWBreadCrumbViewController> crumbs;
};

TEST_F(ContainerWalks, EndWithTheSelectedChildren) {
  for (unsigned seed = 0; seed < 30 && !HasFatalFailure(); ++seed) {
    random.seed(seed);
    newContainers();
    show(root);
    auto walk = "seed " + std::to_string(seed);
    for (int i = 0, steps = 1 + randomBelow(14); i < steps; ++i) {
      takeStep(walk);
      int tenths = randomBelow(3);
      walk += std::string(size_t(tenths), '.');
      screen.clock.step(tenths * 0.1);
    }
    returnToRoot();
    expectConsistentState(walk);
  }
}

}  // namespace
