// Walks at random through screens and containers, each walk once with the inspector and once without. In the end, the
// navigation bars of both walks must be equal, and the screen must receive every touch.
#include <random>

#include "framework/Classes/Debugger/Public/QWInlineDebuggerController.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/Foundation/Public/QWConfiguration.h"
#include "framework/Classes/UI/Public/Controllers/Containers/QWContainerViewController.h"
#include "tests/framework/UI/Containers/Screens.h"

namespace {

// The two walks of a seed are comparable because they draw the same random numbers in the same
// order. Code that runs for just one of them must not call randomBelow.
class InspectedWalks : public ContainerTest {
 protected:
  ~InspectedWalks() override { setInspectorEnabled(false); }
  static void setInspectorEnabled(bool isEnabled) {
    sharedInstance<QWConfiguration>()->setInlineDebuggerEnabled(isEnabled);
  }
  // Each call uses up one number of the generator. The count must be greater than zero because it
  // is a divisor.
  int randomBelow(int count) { return int(random() % unsigned(count)); }

  // Numbered names show which button ended up in the bar. The counter restarts with each walk, so
  // the same button has the same name in both.
  Ref<UIBarButtonItem> newButton() {
    return make<UIBarButtonItem>(format("%d", ++createdNames), UIBarButtonItemStylePlain, nullptr, Selector());
  }
  Ref<QWViewController> newLeaf() {
    auto leaf = make<QWViewController>();
    leaf->setTitle(format("Screen %d", ++createdNames));
    if (randomBelow(2)) leaf->setRightButton(newButton());
    if (randomBelow(2)) leaf->navigationItem()->setLeftBarButtonItem(newButton());
    // The button is larger than the screen, so a hit test finds it wherever nothing lies in front.
    // That makes it a probe for views that the inspector leaves behind.
    leaf->setViewDidLoadBlock([](auto& screen) {
      auto button = make<UIButton>(CGRectMake(0, 0, 1000, 1000));
      button->setTitleForState("Hears", UIControlStateNormal);
      screen->view()->addSubview(button);
    });
    return leaf;
  }
  Ref<QWViewController> newScreen() {
    if (randomBelow(2)) return newLeaf();
    return make<QWContainerViewController>(arrayOf(newLeaf(), newLeaf()));
  }
  Ref<QWViewController> top() const { return as<QWViewController>(navigation->topViewController()); }
  // In a container, the selected child is the screen that the user sees and whose button changes.
  // Otherwise it is the top controller itself.
  Ref<QWViewController> visibleScreen() const {
    auto container = as<QWContainerViewController>(top());
    return container ? as<QWViewController>(container->selectedViewController()) : top();
  }
  bool isInspected() const { return top()->inlineDebuggerController()->state(); }
  // Doesn't settle afterwards, so the next step can come while the inspector is still opening or
  // closing.
  void tapBarTwice() {
    screen.clock.step(1);
    screen.finger.tap({160, 40});
    screen.finger.tapAgain();
  }

  // Draws its numbers before the switch, even those that the chosen step ignores. The parameter
  // usesInspector decides just whether the inspector is touched, and the returned name is the same
  // either way.
  std::string takeStep(bool usesInspector) {
    bool animated = randomBelow(2);
    int child = randomBelow(2);
    auto container = as<QWContainerViewController>(top());
    switch (randomBelow(9)) {
      case 0: navigation->pushViewControllerAnimated(newScreen(), animated); return "push";
      case 1: navigation->popViewControllerAnimated(animated); return "pop";
      case 2:
        if (container) container->presentViewControllerAtIndexWithTransition(uint64_t(child), 0);
        return "child";
      case 3: visibleScreen()->setRightButton(newButton()); return "new button";
      case 4: top()->applyStyleForNavigation(); return "style";
      case 5:
        // Here child serves as a coin toss for on or off.
        if (usesInspector) setInspectorEnabled(child);
        return "switch";
      // The numbers 6 to 8 end up here, so a third of the steps are double taps.
      default:
        if (usesInspector) tapBarTwice();
        return "taps";
    }
  }
  // Returns the text of the bar after eight steps. Seed, names and setting are reset first, so
  // nothing from the previous walk affects the result.
  std::string walk(unsigned seed, bool usesInspector) {
    random.seed(seed);
    createdNames = 0;
    setInspectorEnabled(usesInspector);
    show(newScreen());
    std::string steps;
    for (int i = 0; i < 8; ++i) {
      steps += takeStep(usesInspector) + ", ";
      // Settling after about half of the steps lets the others overlap with transitions that are
      // still running.
      if (randomBelow(2)) settle();
    }
    settle();
    SCOPED_TRACE(steps);
    // A walk may end with the inspector open. It has to be closed before the bar is read, or the
    // two walks would differ for a good reason.
    if (isInspected()) {
      EXPECT_EQ(barOf(*top()).substr(barOf(*top()).find(':')), ": Inspector");
      EXPECT_FALSE(receivesTouches());
      tapBarTwice();
      settle();
    }
    EXPECT_FALSE(isInspected());
    EXPECT_TRUE(receivesTouches());
    // The text from barOf shows the title and the right button, so the left one is added here.
    auto left = buttonOnSide(*top()->navigationItem(), QWBarSide::Left);
    return barOf(*top()) + " left: " + (left ? left->title()->utf8() : "");
  }
  // Finding a button isn't enough: it must belong to the visible screen and not to one that was
  // left or to something in front.
  bool receivesTouches() {
    auto button = as<UIButton>(screen.window->hitTestWithEvent({160, 300}, nullptr));
    return button && button->isDescendantOfView(visibleScreen()->view());
  }

  std::mt19937 random;
  int createdNames = 0;
};

TEST_F(InspectedWalks, LeaveBarsAndScreensUnchanged) {
  // Gives applyStyleForNavigation something to apply, so that the "style" steps really touch the
  // bar.
  auto sheet = "{'UIViewController':{'navigationController':{'navigationBar':{'titleView':{'fontSize':17}}}}}";
  QWStyleManager::defaultManager()->loadContentOfFile(folder.write("walk.style", sheet));
  for (unsigned seed = 0; seed < 40; ++seed) EXPECT_EQ(walk(seed, true), walk(seed, false)) << "seed " << seed;
}

}  // namespace
