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
  std::string shown() {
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

TEST_F(Containers, ShowTheChildThatWasChosenBeforeTheyCame) {
  present(1);
  EXPECT_EQ(container->selectedIndex(), 1);
  EXPECT_FALSE(b->isViewLoaded());
  show(container);
  EXPECT_EQ(shown(), "b");
  EXPECT_EQ(told(), "+b b! ");
  EXPECT_EQ(b->view()->frame(), container->containerView()->bounds());
  EXPECT_EQ(b->navigationController(), navigation);

  navigation->pushViewControllerAnimated(make<UIViewController>(), true);
  settle();
  EXPECT_EQ(told(), "-b b. ");
  navigation->popViewControllerAnimated(true);
  settle();
  EXPECT_EQ(told(), "+b b! ");
}

TEST_F(Containers, TellTheEndWhenTheFormerChildHasGone) {
  show(container);
  told();
  for (int64_t transition : {0x800000, 0x900000, 0xA00000, 0xB00000, 0x100000, 0}) {
    uint64_t next = container->selectedIndex() ? 0 : 1;
    std::string atEnd;
    container->presentViewControllerAtIndexWithTransitionCompletion(next, transition, [&] { atEnd = shown(); });
    EXPECT_EQ(container->selectedIndex(), next);
    EXPECT_EQ(atEnd, "") << "never at once";
    screen.clock.step(transition ? 0.2 : 0);
    EXPECT_EQ(shown(), !transition ? next ? "b" : "a" : next ? "ab" : "ba") << transition;
    settle();
    EXPECT_EQ(atEnd, next ? "b" : "a") << transition;
    EXPECT_EQ(told(), next ? "-a +b a. b! " : "-b +a b. a! ");
  }
}

TEST_F(Containers, PassOnWhatTheyAreToldByHand) {
  container->view();
  container->viewWillAppear(false);
  container->viewDidAppear(false);
  container->viewWillDisappear(false);
  container->viewDidDisappear(false);
  container->viewWillAppear(true);
  EXPECT_EQ(told(), "+a a! -a a. +a ");
}

TEST_F(Containers, LeaveOutWhatIsNotThere) {
  show(container);
  told();
  present(3);
  present(0);
  container->setSelectedIndex(3);
  settle();
  EXPECT_EQ(shown() + told(), "a");
  EXPECT_EQ(container->selectedIndex(), 0);
}

TEST_F(Containers, KeepASelectedChildOverTheFormerOne) {
  show(container);
  container->setSelectedIndex(1);
  EXPECT_EQ(shown(), "ab");
  container->setSelectedIndex(0);
  EXPECT_EQ(shown(), "ba");
  container->setViewControllers(arrayOf(b, a));
  EXPECT_EQ(shown(), "b");
  EXPECT_EQ(container->selectedIndex(), 0);
}

TEST_F(Containers, TakeAnotherListWhileTheyMove) {
  show(container);
  told();
  present(1);
  screen.clock.step(0.1);
  c->setToolbarItems(make<NSArray>());
  container->setViewControllers(arrayOf(c));
  EXPECT_FALSE(containerViewController(*a) || containerViewController(*b));
  settle();
  EXPECT_EQ(shown(), "c");
  EXPECT_FALSE(a->isShown() || b->isShown());
  container->setViewControllers(nullptr);
  settle();
  EXPECT_EQ(shown(), "");
  EXPECT_FALSE(c->isShown());
  EXPECT_EQ(barOf(*container), "-:");
  EXPECT_FALSE(container->toolbarItems());
}

TEST_F(Containers, MayBeToldToGoOnWhileAChildComes) {
  b->setViewWillAppearBlock([&](auto&, bool) { present(2); });
  show(container);
  present(1);
  EXPECT_EQ(container->selectedIndex(), 2);
  settle();
  EXPECT_EQ(shown(), "c");
  EXPECT_FALSE(b->isShown());
  b->setViewWillAppearBlock([&](auto&, bool) { container->setViewControllers(arrayOf(a)); });
  present(1);
  settle();
  EXPECT_EQ(shown(), "a");
  EXPECT_TRUE(a->hasAppeared());
}

TEST_F(Containers, MayBeCoveredWhileTheyCome) {
  auto login = child("login");
  show(container);
  for (auto& covered : {a, Ref<QWViewController>(container)}) {
    navigation->pushViewControllerAnimated(make<UIViewController>(), true);
    settle();
    auto former = covered->viewWillAppearBlock();
    covered->setViewWillAppearBlock([&](auto&, bool) {
      covered->setViewWillAppearBlock(former);
      container->presentViewControllerAnimatedCompletion(login, false, nullptr);
    });
    navigation->popViewControllerAnimated(true);
    settle();
    EXPECT_FALSE(a->isShown() || container->isShown());
    told();
    login->dismissViewControllerAnimatedCompletion(true, nullptr);
    settle();
    EXPECT_EQ(told(), "-login +a login. a! ");
  }
}

TEST_F(Containers, FollowWhatTheChildPutsIntoTheBar) {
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
  settle();  // otherwise the transition would keep them all alive
}

TEST_F(Containers, InARowOfAListLeaveItsBarsAlone) {
  auto list = make<EmptyList>();
  list->setTitle("List");
  setContainerViewController(*container, list);
  list->view()->addSubview(container->view());
  show(list);
  container->viewWillAppear(false);
  container->viewDidAppear(false);
  EXPECT_EQ(told(), "+a a! ");
  present(1);
  settle();
  EXPECT_EQ(barOf(*list), "List:");
  EXPECT_EQ(list->title()->utf8(), "List");
  EXPECT_FALSE(list->toolbarItems());
}

}  // namespace
