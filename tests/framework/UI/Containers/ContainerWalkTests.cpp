// Changes nested containers at random while their transitions are still running. At the end, the screen and the bar
// must show what the innermost selected child alone would show there.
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
  int any(size_t count) { return int(random() % count); }

  Ref<QWViewController> newChild() {
    static const char* titles[] = {"A", nullptr, "C", "D"};
    auto made = make<QWViewController>();
    made->setTitle(titles[any(4)]);
    auto button = [&] {
      return make<UIBarButtonItem>(format("%d", any(100)), UIBarButtonItemStylePlain, nullptr, Selector());
    };
    auto item = made->navigationItem();
    switch (any(4)) {
      case 0: item->setRightBarButtonItem(button()); break;
      case 1: item->setRightBarButtonItems(arrayOf(button(), button())); break;
      case 2: made->setRightButton(button()); break;
    }
    made->setToolbarItems(arrayOf(button()));
    leaves.push_back(made);
    return made;
  }
  void newContainers() {
    leaves.clear();
    segments = any(2) ? make<QWSegmentedViewController>(arrayOf(newChild(), newChild())) : nullptr;
    inner = segments ? segments : make<QWContainerViewController>(arrayOf(newChild(), newChild()));
    inner->setTitle("Inner");
    crumbs = make<QWBreadCrumbViewController>(arrayOf(newChild(), newChild()));
    crumbs->setTitle("Crumbs");
    outer = make<QWContainerViewController>(arrayOf(inner, newChild(), crumbs));
    outer->setTitle("Outer");
    split = any(3) ? nullptr : make<QWSplitViewController>(arrayOf(newChild(), outer));
    root = outer;
    if (split) root = split;
  }

  void step(std::string& walk) {
    auto& container = any(2) ? outer : inner;
    static constexpr int64_t transitions[] = {0, QWContainerTransitionPushFromLeft, 0x100000};
    auto index = uint64_t(any(3));
    bool animated = any(2);
    auto tell = [&](const char* what) {
      walk +=
          format(", %s %s %d%s", what, container == outer ? "outer" : "inner", int(index), animated ? "!" : "")->utf8();
    };
    switch (any(14)) {
      case 0:
      case 1:
      case 2: tell("present"); return container->presentViewControllerAtIndexWithTransition(index, transitions[any(3)]);
      case 3: tell("select"); return container->setSelectedIndex(index);
      case 4: tell("push"); return crumbs->pushViewControllerAnimated(newChild(), animated);
      case 5: tell("pop"); return crumbs->popViewControllerAnimated(animated);
      case 6: tell("root"); return crumbs->popToRootViewControllerAnimated(animated);
      case 7: {
        auto items = crumbs->isViewLoaded() ? crumbs->tabBar()->items() : make<NSArray>();
        tell("tap");
        if (index < items->count()) crumbs->tabBar()->buttonClicked(items[index]);
        return;
      }
      case 8: return leaves[size_t(any(leaves.size()))]->setTitle(format("T%d", any(100)));
      case 9: return outer->reapplyStylesheet();
      case 10:
        tell("turn");
        return UIApplication::sharedApplication()->rotateToInterfaceOrientation(
            animated ? UIInterfaceOrientationPortrait : UIInterfaceOrientationLandscapeLeft);
      case 11:
        tell("place");
        if (segments) segments->setSegmentPosition(QWSegmentedViewControllerPosition(any(4)));
        return;
      case 12:
        tell("panel");
        if (split)
          split->setViewControllersAnimationDurationStartAnimationBlockAnimationBlockEndAnimationBlock(
              any(2) ? arrayOf(outer) : arrayOf(newChild(), outer), animated ? 0.4 : 0, nullptr, nullptr, nullptr);
        return;
      case 13:
        tell("cover");
        if (navigation->viewControllers()->count() > 1)
          navigation->popViewControllerAnimated(animated);
        else
          navigation->pushViewControllerAnimated(make<UIViewController>(), animated);
    }
  }
  void comeBack() {
    settle();
    navigation->popToRootViewControllerAnimated(false);
    settle();
  }

  // Each selected child must be in front and must have been notified that it appeared. No other child may count as
  // visible, unless it is covered.
  void check(const std::string& walk) {
    Ref<UIViewController> child = outer;
    while (auto container = as<QWContainerViewController>(child)) {
      child = container->selectedViewController();
      ASSERT_TRUE(child->isViewLoaded() && child->hasAppeared()) << walk;
      ASSERT_EQ(container->containerView()->subviews()->lastObject(), child->view()) << walk;
      ASSERT_EQ(child->view()->frame(), container->containerView()->bounds()) << walk;
    }
    for (auto& leaf : leaves) ASSERT_EQ(leaf->isShown(), leaf->isViewLoaded() && leaf->view()->window()) << walk;
    bool isSegmented = segments && outer->selectedViewController() == segments;
    auto place = isSegmented ? segments->segmentPosition() : QWSegmentedViewControllerPositionTop;
    if (place == QWSegmentedViewControllerPositionNavigationBar)
      ASSERT_EQ(root->navigationItem()->titleView(), segments->segmentedControl()) << walk;
    else
      ASSERT_EQ(barOf(*root), barOf(*child)) << walk;
    if (place == QWSegmentedViewControllerPositionToolbar)
      ASSERT_TRUE(segments->segmentedControl()->isDescendantOfView(navigation->toolbar())) << walk;
    else
      ASSERT_EQ(outer->toolbarItems(), child->toolbarItems()) << walk;
    bool isCovered = !isSegmented && inner->isShown();  // it keeps the toolbar that it has shown
    bool hasToolbar = place == QWSegmentedViewControllerPositionToolbar;
    ASSERT_TRUE(isCovered || navigation->toolbarHidden() != hasToolbar) << walk;
    ASSERT_EQ(crumbs->selectedIndex() + 1, crumbs->viewControllers()->count()) << walk;
    auto bar = crumbs->tabBar();
    ASSERT_TRUE(!bar || bar->items()->count() == crumbs->viewControllers()->count()) << walk;
  }

  UIInterfaceOrientation orientation = UIApplication::sharedApplication()->statusBarOrientation();
  std::mt19937 random;
  std::vector<Ref<QWViewController>> leaves;
  Ref<QWViewController> root;
  Ref<QWSplitViewController> split;
  Ref<QWContainerViewController> outer, inner;
  Ref<QWSegmentedViewController> segments;
  Ref<QWBreadCrumbViewController> crumbs;
};

TEST_F(ContainerWalks, EndWithWhatIsSelected) {
  for (unsigned seed = 0; seed < 30 && !HasFatalFailure(); ++seed) {
    random.seed(seed);
    newContainers();
    show(root);
    auto walk = "seed " + std::to_string(seed);
    for (int i = 0, steps = 1 + any(14); i < steps; ++i) {
      step(walk);
      int tenths = any(3);
      walk += std::string(size_t(tenths), '.');
      screen.clock.step(tenths * 0.1);
    }
    comeBack();
    check(walk);
  }
}

}  // namespace
