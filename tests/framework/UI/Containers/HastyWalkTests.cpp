// Simulates screens that act as soon as they are notified that they appear or disappear: they open others, change a
// list, or cover everything. In the end, each screen must know whether it is visible, and must have been notified of
// every step in the right order.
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
  struct RecordedScreen {
    Ref<QWViewController> screen;
    std::string steps;  // "+!-." after it has appeared and disappeared
  };
  int randomBelow(size_t count) { return int(random() % count); }

  Ref<QWViewController> recordedScreen(const Ref<QWViewController>& screen) {
    auto recorded = std::make_shared<RecordedScreen>(screen);
    recordedScreens.push_back(recorded);
    auto recordStep = [this](RecordedScreen* recorded, char step) {
      return [=, this](auto&, bool) {
        recorded->steps += step;
        if (depth < 2 && !randomBelow(4)) actNested();
      };
    };
    screen->setViewWillAppearBlock(recordStep(recorded.get(), '+'));
    screen->setViewDidAppearBlock(recordStep(recorded.get(), '!'));
    screen->setViewWillDisappearBlock(recordStep(recorded.get(), '-'));
    screen->setViewDidDisappearBlock(recordStep(recorded.get(), '.'));
    screen->setContentSizeForViewInPopover({320, 216});
    return screen;
  }
  Ref<QWViewController> page() { return recordedScreen(make<QWViewController>()); }
  Ref<QWViewController> randomScreen() {
    switch (randomBelow(6)) {
      case 0: return recordedScreen(make<QWStackViewController>(arrayOf(page(), page())));
      case 1: return recordedScreen(make<QWSplitViewController>(arrayOf(page(), page())));
      case 2: return recordedScreen(make<QWBreadCrumbViewController>(arrayOf(page(), page())));
      case 3: return recordedScreen(make<QWContainerViewController>(arrayOf(page(), page())));
      default: return page();
    }
  }

  void act() {
    auto top = navigation->topViewController();
    bool animated = randomBelow(2), isVisible = top->isViewLoaded() && top->view()->window();
    switch (randomBelow(8)) {
      case 0:
      case 1: return navigation->pushViewControllerAnimated(randomScreen(), animated);
      case 2: navigation->popViewControllerAnimated(animated); return;
      case 3:
      case 4: return changeListOf(top);
      case 5:
        if (navigation->presentedViewController())
          return navigation->dismissViewControllerAnimatedCompletion(animated, nullptr);
        if (isVisible) top->presentViewControllerAnimatedCompletion(page(), animated, nullptr);
        return;
      case 6:
        if (sheet->visible()) return sheet->dismissSheetAnimated(animated);
        if (isVisible) sheet->showFromRectInViewAnimated(top->view()->bounds(), top->view(), animated);
        return;
      case 7:
        if (popover->popoverVisible()) return popover->dismissPopoverAnimated(animated);
        if (isVisible)
          popover->presentPopoverFromRectInViewPermittedArrowDirectionsAnimated(
              CGRectMake(100, 100, 10, 10), top->view(), UIPopoverArrowDirectionAny, animated);
    }
  }
  void actNested() {
    ++depth;
    act();
    --depth;
  }
  // Drags the top screen back with a finger and releases it at a random position. Another action may happen meanwhile.
  void swipe() {
    auto randomPoint = [this] { return CGPoint{30.0 + randomBelow(280), 300}; };
    screen.finger.down({5, 300});
    screen.finger.glide(randomPoint(), 0.2);
    if (!randomBelow(4)) act();
    screen.finger.glide(randomPoint(), 0.2);
    screen.finger.up();
  }
  void changeListOf(const Ref<UIViewController>& screen) {
    auto next = randomBelow(4) ? randomBelow(2) ? arrayOf(page()) : arrayOf(page(), page()) : make<NSArray>();
    if (auto stack = as<QWStackViewController>(screen)) stack->setViewControllers(next);
    if (auto split = as<QWSplitViewController>(screen)) split->setViewControllers(next);
    if (auto container = as<QWContainerViewController>(screen)) container->setViewControllers(next);
  }

  void expectConsistentState(unsigned seed) {
    static const std::regex inOrder("([+]!?-[.]?)*([+]!)?");
    EXPECT_TRUE(navigation->topViewController()->hasAppeared()) << seed;
    EXPECT_TRUE(UIDevice::currentDevice()->isGeneratingDeviceOrientationNotifications()) << seed;
    for (auto& recorded : recordedScreens) {
      bool isVisible = recorded->screen->isViewLoaded() && recorded->screen->view()->window();
      EXPECT_EQ(recorded->screen->isShown(), isVisible) << seed << recorded->steps;
      EXPECT_EQ(recorded->steps.ends_with("!"), isVisible) << seed << recorded->steps;
      EXPECT_TRUE(std::regex_match(recorded->steps, inOrder)) << seed << recorded->steps;
      EXPECT_FALSE(recorded->steps.ends_with("-")) << seed << recorded->steps;
    }
  }

  std::mt19937 random;
  int depth = 0;  // nesting of the actions that screens start while they are notified
  std::vector<std::shared_ptr<RecordedScreen>> recordedScreens;
  Ref<QWSheetController> sheet;
  Ref<QWPopoverController> popover;
};

TEST_F(HastyWalks, EndWithCorrectlyNotifiedScreens) {
  for (unsigned seed = 0; seed < 200 && !HasFailure(); ++seed) {
    random.seed(seed);
    depth = 0;
    sheet = make<QWSheetController>(page());
    popover = make<QWPopoverController>(page());
    show(page());
    for (int i = 0, steps = 1 + randomBelow(10); i < steps; ++i) {
      randomBelow(5) ? act() : swipe();
      screen.clock.step(randomBelow(4) * 0.1);
    }
    depth = 2;  // the screens start no more actions after this
    settle();
    sheet->dismissSheetAnimated(false);
    popover->dismissPopoverAnimated(false);
    navigation->dismissViewControllerAnimatedCompletion(false, nullptr);
    settle();
    expectConsistentState(seed);
    screen.window->setRootViewController(nullptr);
    recordedScreens.clear();
  }
}

}  // namespace
