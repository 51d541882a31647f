#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionViewController.h"
#include "framework/Classes/UI/Public/Controllers/Containers/QWContainerViewController.h"
#include "tests/framework/UI/Containers/Screens.h"

namespace {

class EmptyList : public QWCollectionViewController {
  OBJECT(EmptyList, QWCollectionViewController)
  Array visibleIndexPaths() const override { return make<NSArray>(); }
};
IMPLEMENT(EmptyList)

class Containers : public ContainerTest {
 protected:
  // Returns the titles of the children whose views are in the container, from back to front.
  std::string visibleTitles() {
    std::string titles;
    for (auto& view : container->containerView()->subviews())
      for (auto& c : container->viewControllers())
        if (auto child = as<UIViewController>(c); child->isViewLoaded() && child->view() == view)
          titles += child->title()->utf8();
    return titles;
  }
  void present(uint64_t index, int64_t transition = QWContainerTransitionPushFromRight) {
    container->presentViewControllerAtIndexWithTransition(index, transition);
  }

  Ref<QWViewController> a = child("a"), b = child("b"), c = child("c");
  Ref<QWContainerViewController> container = make<QWContainerViewController>(arrayOf(a, b, c));
};

TEST_F(Containers, ShowTheChildThatWasSelectedBeforehand) {
  present(1);
  EXPECT_EQ(container->selectedIndex(), 1);
  EXPECT_FALSE(b->isViewLoaded());
  show(container);
  EXPECT_EQ(visibleTitles(), "b");
  EXPECT_EQ(takeEvents(), "+b b! ");
  EXPECT_EQ(b->view()->frame(), container->containerView()->bounds());
  EXPECT_EQ(b->navigationController(), navigation);

  navigation->pushViewControllerAnimated(make<UIViewController>(), true);
  settle();
  EXPECT_EQ(takeEvents(), "-b b. ");
  navigation->popViewControllerAnimated(true);
  settle();
  EXPECT_EQ(takeEvents(), "+b b! ");
}

TEST_F(Containers, CompleteWhenTheFormerChildHasDisappeared) {
  show(container);
  takeEvents();
  for (int64_t transition : {0x800000, 0x900000, 0xA00000, 0xB00000, 0x100000, 0}) {
    uint64_t next = container->selectedIndex() ? 0 : 1;
    std::string atEnd;
    container->presentViewControllerAtIndexWithTransitionCompletion(next, transition, [&] { atEnd = visibleTitles(); });
    EXPECT_EQ(container->selectedIndex(), next);
    EXPECT_EQ(atEnd, "") << "the completion is never called immediately";
    screen.clock.step(transition ? 0.2 : 0);
    EXPECT_EQ(visibleTitles(), !transition ? next ? "b" : "a" : next ? "ab" : "ba") << transition;
    settle();
    EXPECT_EQ(atEnd, next ? "b" : "a") << transition;
    EXPECT_EQ(takeEvents(), next ? "-a +b a. b! " : "-b +a b. a! ");
  }
}

TEST_F(Containers, ForwardDirectCallsToTheirChild) {
  container->view();
  container->viewWillAppear(false);
  container->viewDidAppear(false);
  container->viewWillDisappear(false);
  container->viewDidDisappear(false);
  container->viewWillAppear(true);
  EXPECT_EQ(takeEvents(), "+a a! -a a. +a ");
}

TEST_F(Containers, IgnoreInvalidIndexes) {
  show(container);
  takeEvents();
  present(3);
  present(0);
  container->setSelectedIndex(3);
  settle();
  EXPECT_EQ(visibleTitles() + takeEvents(), "a");
  EXPECT_EQ(container->selectedIndex(), 0);
}

TEST_F(Containers, KeepASelectedChildOverTheFormerOne) {
  show(container);
  container->setSelectedIndex(1);
  EXPECT_EQ(visibleTitles(), "ab");
  container->setSelectedIndex(0);
  EXPECT_EQ(visibleTitles(), "ba");
  container->setViewControllers(arrayOf(b, a));
  EXPECT_EQ(visibleTitles(), "b");
  EXPECT_EQ(container->selectedIndex(), 0);
}

TEST_F(Containers, AcceptAnotherListDuringATransition) {
  show(container);
  takeEvents();
  present(1);
  screen.clock.step(0.1);
  c->setToolbarItems(make<NSArray>());
  container->setViewControllers(arrayOf(c));
  EXPECT_FALSE(containerViewController(*a) || containerViewController(*b));
  settle();
  EXPECT_EQ(visibleTitles(), "c");
  EXPECT_FALSE(a->isShown() || b->isShown());
  container->setViewControllers(nullptr);
  settle();
  EXPECT_EQ(visibleTitles(), "");
  EXPECT_FALSE(c->isShown());
  EXPECT_EQ(barOf(*container), "-:");
  EXPECT_FALSE(container->toolbarItems());
}

TEST_F(Containers, CanChangeWhileAChildAppears) {
  b->setViewWillAppearBlock([&](auto&, bool) { present(2); });
  show(container);
  present(1);
  EXPECT_EQ(container->selectedIndex(), 2);
  settle();
  EXPECT_EQ(visibleTitles(), "c");
  EXPECT_FALSE(b->isShown());
  b->setViewWillAppearBlock([&](auto&, bool) { container->setViewControllers(arrayOf(a)); });
  present(1);
  settle();
  EXPECT_EQ(visibleTitles(), "a");
  EXPECT_TRUE(a->hasAppeared());
}

TEST_F(Containers, CanBeCoveredWhileTheyAppear) {
  auto login = child("login");
  show(container);
  for (auto& screenToCover : {a, Ref<QWViewController>(container)}) {
    navigation->pushViewControllerAnimated(make<UIViewController>(), true);
    settle();
    auto previousBlock = screenToCover->viewWillAppearBlock();
    screenToCover->setViewWillAppearBlock([&](auto&, bool) {
      screenToCover->setViewWillAppearBlock(previousBlock);
      container->presentViewControllerAnimatedCompletion(login, false, nullptr);
    });
    navigation->popViewControllerAnimated(true);
    settle();
    EXPECT_FALSE(a->isShown() || container->isShown());
    takeEvents();
    login->dismissViewControllerAnimatedCompletion(true, nullptr);
    settle();
    EXPECT_EQ(takeEvents(), "-login +a login. a! ");
  }
}

TEST_F(Containers, ShowTheBarItemsOfTheirChild) {
  auto button = [](const char* title) {
    return make<UIBarButtonItem>(title, UIBarButtonItemStylePlain, nullptr, Selector());
  };
  auto item = a->navigationItem();
  item->setRightBarButtonItems(arrayOf(button("Two"), button("Three")));
  item->setRightBarButtonItem(button("One"));
  a->setToolbarItems(arrayOf(button("Play")));
  show(container);
  EXPECT_EQ(barOf(*container), "a: Two Three");
  EXPECT_EQ(container->toolbarItems(), a->toolbarItems());
  item->setRightBarButtonItems(make<NSArray>());
  a->setTitle("Other");
  EXPECT_EQ(barOf(*container), "Other: One");
  EXPECT_EQ(container->title()->utf8(), "Other");

  container->setPresentsSelectedViewControllerItemsInNavigationBar(false);
  container->setPresentsSelectedViewControllerItemsInToolbar(false);
  present(1);
  b->setTitle("Unseen");
  a->setTitle("Gone");
  EXPECT_EQ(barOf(*container), "Other: One");
  EXPECT_TRUE(container->toolbarItems()->count());
  settle();  // otherwise the transition would keep all these controllers alive
}

TEST_F(Containers, DoNotChangeTheBarsOfASurroundingList) {
  auto list = make<EmptyList>();
  list->setTitle("List");
  setContainerViewController(*container, list);
  list->view()->addSubview(container->view());
  show(list);
  container->viewWillAppear(false);
  container->viewDidAppear(false);
  EXPECT_EQ(takeEvents(), "+a a! ");
  present(1);
  settle();
  EXPECT_EQ(barOf(*list), "List:");
  EXPECT_EQ(list->title()->utf8(), "List");
  EXPECT_FALSE(list->toolbarItems());
}

}  // namespace
