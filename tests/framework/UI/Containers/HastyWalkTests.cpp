// Screens that act as soon as they are notified that they appear or disappear: they open others, change a list, or
// cover everything. At the end, each must know whether it is on the screen, and must have been notified of every step
// in the right order.
#include <random>
#include <regex>

#include "framework/Classes/UI/Public/Controllers/Containers/QWBreadCrumbViewController.h"
#include "framework/Classes/UI/Public/Controllers/Containers/QWSplitViewController.h"
#include "framework/Classes/UI/Public/Controllers/Containers/QWStackViewController.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWPopoverController.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWSheetController.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "tests/framework/UI/Containers/Screens.h"

namespace {

class HastyWalks : public ContainerTest {
 protected:
  struct Known {
    Ref<QWViewController> screen;
    std::string told;  // "+!-." after it has appeared and disappeared
  };
  int any(size_t count) { return int(random() % count); }

  Ref<QWViewController> hasty(const Ref<QWViewController>& screen) {
    auto known = std::make_shared<Known>(screen);
    all.push_back(known);
    auto hear = [this](Known* known, char step) {
      return [=, this](auto&, bool) {
        known->told += step;
        if (depth < 2 && !any(4)) actWithin();
      };
    };
    screen->setViewWillAppearBlock(hear(known.get(), '+'));
    screen->setViewDidAppearBlock(hear(known.get(), '!'));
    screen->setViewWillDisappearBlock(hear(known.get(), '-'));
    screen->setViewDidDisappearBlock(hear(known.get(), '.'));
    screen->setContentSizeForViewInPopover({320, 216});
    return screen;
  }
  Ref<QWViewController> page() { return hasty(make<QWViewController>()); }
  Ref<QWViewController> anyScreen() {
    switch (any(6)) {
      case 0: return hasty(make<QWStackViewController>(arrayOf(page(), page())));
      case 1: return hasty(make<QWSplitViewController>(arrayOf(page(), page())));
      case 2: return hasty(make<QWBreadCrumbViewController>(arrayOf(page(), page())));
      case 3: return hasty(make<QWContainerViewController>(arrayOf(page(), page())));
      default: return page();
    }
  }

  void act() {
    auto top = navigation->topViewController();
    bool animated = any(2), isSeen = top->isViewLoaded() && top->view()->window();
    switch (any(8)) {
      case 0:
      case 1: return navigation->pushViewControllerAnimated(anyScreen(), animated);
      case 2: navigation->popViewControllerAnimated(animated); return;
      case 3:
      case 4: return changeListOf(top);
      case 5:
        if (navigation->presentedViewController())
          return navigation->dismissViewControllerAnimatedCompletion(animated, nullptr);
        if (isSeen) top->presentViewControllerAnimatedCompletion(page(), animated, nullptr);
        return;
      case 6:
        if (sheet->visible()) return sheet->dismissSheetAnimated(animated);
        if (isSeen) sheet->showFromRectInViewAnimated(top->view()->bounds(), top->view(), animated);
        return;
      case 7:
        if (popover->popoverVisible()) return popover->dismissPopoverAnimated(animated);
        if (isSeen)
          popover->presentPopoverFromRectInViewPermittedArrowDirectionsAnimated(
              CGRectMake(100, 100, 10, 10), top->view(), UIPopoverArrowDirectionAny, animated);
    }
  }
  void actWithin() {
    ++depth;
    act();
    --depth;
  }
  // A finger drags the top screen back and releases it at a random position. Something else may happen meanwhile.
  void swipe() {
    auto place = [this] { return CGPoint{30.0 + any(280), 300}; };
    screen.finger.down({5, 300});
    screen.finger.glide(place(), 0.2);
    if (!any(4)) act();
    screen.finger.glide(place(), 0.2);
    screen.finger.up();
  }
  void changeListOf(const Ref<UIViewController>& screen) {
    auto next = any(4) ? any(2) ? arrayOf(page()) : arrayOf(page(), page()) : make<NSArray>();
    if (auto stack = as<QWStackViewController>(screen)) stack->setViewControllers(next);
    if (auto split = as<QWSplitViewController>(screen)) split->setViewControllers(next);
    if (auto container = as<QWContainerViewController>(screen)) container->setViewControllers(next);
  }

  void check(unsigned seed) {
    static const std::regex inOrder("([+]!?-[.]?)*([+]!)?");
    EXPECT_TRUE(navigation->topViewController()->hasAppeared()) << seed;
    EXPECT_TRUE(UIDevice::currentDevice()->isGeneratingDeviceOrientationNotifications()) << seed;
    for (auto& known : all) {
      bool isSeen = known->screen->isViewLoaded() && known->screen->view()->window();
      EXPECT_EQ(known->screen->isShown(), isSeen) << seed << known->told;
      EXPECT_EQ(known->told.ends_with("!"), isSeen) << seed << known->told;
      EXPECT_TRUE(std::regex_match(known->told, inOrder)) << seed << known->told;
      EXPECT_FALSE(known->told.ends_with("-")) << seed << known->told;
    }
  }

  std::mt19937 random;
  int depth = 0;  // nesting of the actions that screens start while they are notified
  std::vector<std::shared_ptr<Known>> all;
  Ref<QWSheetController> sheet;
  Ref<QWPopoverController> popover;
};

TEST_F(HastyWalks, EndWithScreensThatKnowWhereTheyAre) {
  for (unsigned seed = 0; seed < 200 && !HasFailure(); ++seed) {
    random.seed(seed);
    depth = 0;
    sheet = make<QWSheetController>(page());
    popover = make<QWPopoverController>(page());
    show(page());
    for (int i = 0, steps = 1 + any(10); i < steps; ++i) {
      any(5) ? act() : swipe();
      screen.clock.step(any(4) * 0.1);
    }
    depth = 2;  // from now on, the screens start no more actions
    settle();
    sheet->dismissSheetAnimated(false);
    popover->dismissPopoverAnimated(false);
    navigation->dismissViewControllerAnimatedCompletion(false, nullptr);
    settle();
    check(seed);
    screen.window->setRootViewController(nullptr);
    all.clear();
  }
}

}  // namespace
