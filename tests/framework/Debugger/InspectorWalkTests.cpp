// Walks at random through screens and containers, each walk once with a developer who opens the inspector on the way,
// and once without. At the end, both bars must be equal, and the screen must receive every touch.
#include <random>

#include "framework/Classes/Debugger/Public/QWInlineDebuggerController.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/Foundation/Public/QWConfiguration.h"
#include "framework/Classes/UI/Public/Controllers/Containers/QWContainerViewController.h"
#include "tests/framework/UI/Containers/Screens.h"

namespace {

class InspectedWalks : public ContainerTest {
 protected:
  ~InspectedWalks() override { inspect(false); }
  static void inspect(bool on) { sharedInstance<QWConfiguration>()->setInlineDebuggerEnabled(on); }
  int any(int count) { return int(random() % unsigned(count)); }

  Ref<UIBarButtonItem> newButton() {
    return make<UIBarButtonItem>(format("%d", ++made), UIBarButtonItemStylePlain, nullptr, Selector());
  }
  Ref<QWViewController> newLeaf() {
    auto leaf = make<QWViewController>();
    leaf->setTitle(format("Screen %d", ++made));
    if (any(2)) leaf->setRightButton(newButton());
    if (any(2)) leaf->navigationItem()->setLeftBarButtonItem(newButton());
    leaf->setViewDidLoadBlock([](auto& screen) {
      auto button = make<UIButton>(CGRectMake(0, 0, 1000, 1000));
      button->setTitleForState("Hears", UIControlStateNormal);
      screen->view()->addSubview(button);
    });
    return leaf;
  }
  Ref<QWViewController> newScreen() {
    if (any(2)) return newLeaf();
    return make<QWContainerViewController>(arrayOf(newLeaf(), newLeaf()));
  }
  Ref<QWViewController> top() const { return as<QWViewController>(navigation->topViewController()); }
  Ref<QWViewController> shown() const {
    auto container = as<QWContainerViewController>(top());
    return container ? as<QWViewController>(container->selectedViewController()) : top();
  }
  bool isInspected() const { return top()->inlineDebuggerController()->state(); }
  void tapBarTwice() {
    screen.clock.step(1);
    screen.finger.tap({160, 40});
    screen.finger.tapAgain();
  }

  std::string act(bool looks) {
    bool animated = any(2);
    int child = any(2);
    auto container = as<QWContainerViewController>(top());
    switch (any(9)) {
      case 0: navigation->pushViewControllerAnimated(newScreen(), animated); return "push";
      case 1: navigation->popViewControllerAnimated(animated); return "pop";
      case 2:
        if (container) container->presentViewControllerAtIndexWithTransition(uint64_t(child), 0);
        return "child";
      case 3: shown()->setRightButton(newButton()); return "new button";
      case 4: top()->applyStyleForNavigation(); return "style";
      case 5:
        if (looks) inspect(child);
        return "switch";
      default:
        if (looks) tapBarTwice();
        return "taps";
    }
  }
  std::string walk(unsigned seed, bool looks) {
    random.seed(seed);
    made = 0;
    inspect(looks);
    show(newScreen());
    std::string way;
    for (int i = 0; i < 8; ++i) {
      way += act(looks) + ", ";
      if (any(2)) settle();
    }
    settle();
    SCOPED_TRACE(way);
    if (isInspected()) {
      EXPECT_EQ(barOf(*top()).substr(barOf(*top()).find(':')), ": Inspector");
      EXPECT_FALSE(hears());
      tapBarTwice();
      settle();
    }
    EXPECT_FALSE(isInspected());
    EXPECT_TRUE(hears());
    auto left = buttonOnSide(*top()->navigationItem(), QWBarSide::Left);
    return barOf(*top()) + " left: " + (left ? left->title()->utf8() : "");
  }
  bool hears() {
    auto button = as<UIButton>(screen.window->hitTestWithEvent({160, 300}, nullptr));
    return button && button->isDescendantOfView(shown()->view());
  }

  std::mt19937 random;
  int made = 0;
};

TEST_F(InspectedWalks, LeaveNoTrace) {
  auto sheet = "{'UIViewController':{'navigationController':{'navigationBar':{'titleView':{'fontSize':17}}}}}";
  QWStyleManager::defaultManager()->loadContentOfFile(folder.write("walk.style", sheet));
  for (unsigned seed = 0; seed < 40; ++seed) EXPECT_EQ(walk(seed, true), walk(seed, false)) << "seed " << seed;
}

}  // namespace
